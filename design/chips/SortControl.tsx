import { StyleSheet, View } from 'react-native'
import { SortArrows } from '../glyphs/sizedGlyphs'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import { AppText } from '../type/AppText'
import { textStyles } from '../type/typography'
import { chip } from './chipGeometry'
import { useChipTheme } from './chipTheme'
import { rowZero } from './rowZero'

type Props = {
  /** The name of the current sort. */
  label: string
  isDefault: boolean
  onPress(): void
  testID?: string
}

/** Names a list's sort and opens the choice of another. */
export function SortControl({ label, isDefault, onPress, testID }: Props) {
  const { text } = useChipTheme()
  const color = isDefault ? text.secondary : text.ink
  return (
    <FeedbackPressable
      target="glyph"
      onPress={onPress}
      aria-label={`Sort: ${label}${isDefault ? '' : ', changed from default'}`}
      testID={testID}
      hitSlop={{ top: rowZero.chipTopInset, bottom: rowZero.chipTopInset }}
      style={styles.control}
    >
      <AppText numberOfLines={1} style={[styles.label, { color }]}>
        {label}
      </AppText>
      {/* A view of its own: in a browser a bare drawing shrinks with the label. */}
      <View>
        <SortArrows color={color} />
      </View>
    </FeedbackPressable>
  )
}

const styles = StyleSheet.create({
  control: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: chip.height,
    flexShrink: 1,
    gap: chip.sortGlyphGap,
  },
  label: { ...textStyles.countEyebrow, textTransform: 'uppercase', flexShrink: 1 },
})
