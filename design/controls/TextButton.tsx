import { StyleSheet, View } from 'react-native'
import { grid } from '../grid'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { AppText } from '../type/AppText'
import { families } from '../type/typography'

type Props = {
  label: string
  onPress(): void
  disabled?: boolean
  /** Whether to add the screen's margin on both sides. */
  inset?: boolean
  tone?: 'ink' | 'accent'
  accessibilityLabel?: string
  testID?: string
}

export function TextButton({ label, onPress, disabled = false, inset = true, ...props }: Props) {
  const { tone = 'ink', accessibilityLabel, testID } = props
  const { ink, accent, tertiary } = useTheme().color
  const enabled = tone === 'accent' ? accent : ink
  const color = disabled ? tertiary : enabled
  return (
    <PlainPressable
      target="glyph"
      onPress={onPress}
      disabled={disabled}
      aria-label={accessibilityLabel}
      testID={testID}
      style={[styles.button, inset && styles.inset]}
    >
      <View style={[styles.underlined, { borderColor: color }]}>
        <AppText style={[styles.label, { color }]}>{label}</AppText>
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  button: { alignSelf: 'flex-start' },
  inset: { marginHorizontal: grid.margin },
  underlined: { paddingBottom: 3, borderBottomWidth: 1 },
  label: { fontFamily: families.sansSemiBold, fontSize: 12, lineHeight: 16 },
})
