import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'

/** An action for the selected items. */
export type SelectionVerb = {
  label: string
  destructive?: boolean
  /**
   * If it returns a promise, further taps are ignored until that resolves: with thousands of rows, the question before
   * a deletion takes a second or two to appear.
   */
  onPress(): void
}

type Props = {
  verb: SelectionVerb
  isFirst: boolean
  disabled: boolean
}

export function SelectionVerbButton({ verb, isFirst, disabled }: Props) {
  const { label, destructive = false, onPress } = verb
  const { ink, secondary, tertiary, danger } = useTheme().color
  const rule = isFirst ? ink : secondary
  const look = destructive ? { color: danger, rule: danger } : { color: ink, rule }
  const { color, rule: borderColor } = disabled ? { color: tertiary, rule: 'transparent' } : look
  return (
    <PlainPressable
      target="glyph"
      disabled={disabled}
      onPress={onPress}
      testID={`selection-verb-${label}`}
      style={styles.button}
    >
      <View style={[styles.underlined, { borderColor }]}>
        <AppText style={[styles.label, { color }]}>{label}</AppText>
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  button: { minHeight: 44, justifyContent: 'center' },
  underlined: { paddingBottom: 2, borderBottomWidth: 1 },
  label: { fontFamily: families.sansSemiBold, fontSize: 12, lineHeight: 16 },
})
