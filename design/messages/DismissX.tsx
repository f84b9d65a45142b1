import { StyleSheet } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { PlainPressable } from '../motion/PlainPressable'

type Props = { label: string; color: string; onPress(): void; testID?: string }

export function DismissX({ label, color, onPress, testID }: Props) {
  return (
    <PlainPressable
      target="glyph"
      onPress={onPress}
      aria-label={label}
      testID={testID}
      style={styles.slot}
    >
      <Svg width={11} height={11} viewBox="0 0 11 11" fill="none">
        <Path
          d="M1.5 1.5L9.5 9.5M9.5 1.5L1.5 9.5"
          stroke={color}
          strokeWidth={1.5}
          strokeLinecap="round"
        />
      </Svg>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  slot: { width: 20, minHeight: 46, alignItems: 'flex-end', justifyContent: 'center' },
})
