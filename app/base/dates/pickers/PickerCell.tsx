import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { StyleSheet } from 'react-native'

type Props = {
  label: string
  spokenLabel: string
  selected: boolean
  /** Highlights the cell slightly, for example for today. */
  marked?: boolean
  /** The cell is inside a selected range. */
  within?: boolean
  faint?: boolean
  disabled?: boolean
  onPress(): void
  testID?: string
}

export function PickerCell({ label, spokenLabel, selected, onPress, testID, ...look }: Props) {
  const { marked = false, within = false, faint = false, disabled = false } = look
  const { ink, tertiary, accent, accentSoft, onAccent } = useTheme().color
  const plain = marked ? accent : faint || disabled ? tertiary : ink
  return (
    <PlainPressable
      target="still"
      role="radio"
      aria-checked={selected}
      aria-label={spokenLabel}
      disabled={disabled}
      onPress={onPress}
      testID={testID}
      style={[
        styles.cell,
        within && { backgroundColor: accentSoft },
        selected && { backgroundColor: accent },
      ]}
    >
      <AppText
        type={marked ? 'name' : 'callout'}
        tabular
        color={selected ? onAccent : plain}
        maxFontSizeMultiplier={label.length > 3 ? LONG_LABEL_MULTIPLIER : MAX_FONT_SIZE_MULTIPLIER}
      >
        {label}
      </AppText>
    </PlainPressable>
  )
}

const CELL_HEIGHT = 44
/** At a larger text size, "11am" would overlap the next hour. */
const LONG_LABEL_MULTIPLIER = 1.1

const styles = StyleSheet.create({
  cell: {
    flex: 1,
    minHeight: CELL_HEIGHT,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
  },
})
