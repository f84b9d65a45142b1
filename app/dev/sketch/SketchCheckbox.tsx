import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { StyleSheet, View } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { useTheme } from './useTheme'

const TICK = 'M5 13L10 18L19 6'
const DASH = 'M5 12L19 12'

type Props = {
  checked: boolean
  /** Only visible if `checked` is set. */
  indeterminate?: boolean
  size?: number
  /** In degrees. */
  rotation?: number
  accessibilityLabel: string
  onPress?(): void
}

export function SketchCheckbox({ checked, indeterminate = false, size = 17, ...props }: Props) {
  const { rotation = 0, accessibilityLabel, onPress } = props
  const { green, ink } = useTheme()
  const style = [
    styles.box,
    { width: size, height: size, borderColor: checked ? green : ink },
    checked && { backgroundColor: green },
    { transform: [{ rotate: `${rotation}deg` }] },
  ]
  const mark = checked && (
    <Svg width={size * 0.7} height={size * 0.7} viewBox="0 0 24 24">
      <Path
        d={indeterminate ? DASH : TICK}
        stroke="#ffffff"
        strokeWidth={3}
        strokeLinecap="round"
        strokeLinejoin="round"
        fill="none"
      />
    </Svg>
  )
  if (!onPress) return <View style={style}>{mark}</View>
  return (
    <PlainPressable
      target="still"
      role="checkbox"
      aria-checked={checked && indeterminate ? 'mixed' : checked}
      aria-label={accessibilityLabel}
      onPress={onPress}
      style={style}
    >
      {mark}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  box: { borderWidth: 2, alignItems: 'center', justifyContent: 'center' },
})
