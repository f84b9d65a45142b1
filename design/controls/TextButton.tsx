import { StyleSheet, View } from 'react-native'
import { grid } from '../grid'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import { useResolvedTheme } from '../theme/useResolvedTheme'
import { AppText } from '../type/AppText'
import { families } from '../type/typography'

type Props = {
  label: string
  onPress(): void
  disabled?: boolean
  /** Keeps the screen's margin on both sides. */
  inset?: boolean
  tone?: 'ink' | 'accent'
  testID?: string
}

/** A small underlined button. */
export function TextButton({ label, onPress, disabled = false, inset = true, ...props }: Props) {
  const { tone = 'ink', testID } = props
  const theme = useResolvedTheme()
  const ink = tone === 'accent' ? theme.accent.primary : theme.text.ink
  const color = disabled ? theme.navInactive : ink
  return (
    <FeedbackPressable
      target="glyph"
      onPress={onPress}
      disabled={disabled}
      hitSlop={{ top: 14, bottom: 14, left: 10, right: 10 }}
      testID={testID}
      style={[styles.button, inset && styles.inset]}
    >
      <View style={[styles.underlined, { borderColor: color }]}>
        <AppText style={[styles.label, { color }]}>{label}</AppText>
      </View>
    </FeedbackPressable>
  )
}

const styles = StyleSheet.create({
  button: { alignSelf: 'flex-start' },
  inset: { marginHorizontal: grid.margin },
  underlined: { paddingBottom: 3, borderBottomWidth: 1 },
  label: { fontFamily: families.sansSemiBold, fontSize: 12, lineHeight: 16 },
})
