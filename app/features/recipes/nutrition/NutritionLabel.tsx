/*
 * Draws a header row that opens and closes a table of nutrients. The `lines` arrive with their
 * amounts and percentages already worded, so nothing is calculated here. Each line puts the name
 * on the left, then the amount and the share of the daily value. A line marked `isPart` is
 * indented and greyed to show that it belongs to a nutrient above it.
 */
import { AppText } from '@fendles/design'
import { CaretDownIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { LabelLine } from './labelLines'

/** Collapsed at first, because few people need it. */
export function NutritionLabel({ lines }: { lines: readonly LabelLine[] }) {
  // Kept apart from `lines`, so the table stays open when new lines arrive, for example after
  // another portion is chosen.
  const [isOpen, setIsOpen] = useState(false)
  const { secondary, hairlineOnCard } = useTheme().color
  return (
    <View style={styles.label}>
      <PlainPressable
        target="row"
        role="button"
        aria-expanded={isOpen}
        onPress={() => setIsOpen(!isOpen)}
        testID="nutrition-label"
        style={styles.header}
      >
        <AppText type="subhead" style={styles.name}>
          All nutrients
        </AppText>
        <View style={isOpen && styles.turned}>
          <CaretDownIcon color={secondary} size={icon.mark} />
        </View>
      </PlainPressable>
      {isOpen &&
        lines.map(({ key, name, isPart, amount, daily }) => (
          <View
            key={key}
            accessible
            style={[styles.line, { borderColor: hairlineOnCard }, isPart && styles.part]}
          >
            <AppText type="callout" color={isPart ? secondary : undefined} style={styles.name}>
              {name}
            </AppText>
            <AppText type="callout">{amount}</AppText>
            <AppText type="callout" color={secondary} style={styles.daily}>
              {daily ?? ''}
            </AppText>
          </View>
        ))}
      {isOpen && (
        <AppText type="footnote" color={secondary} style={styles.note}>
          Percentages are based on a daily diet of 2,000 kcal.
        </AppText>
      )}
    </View>
  )
}

/**
 * `name` takes all the free width, in the header as well as in the lines, which pushes whatever
 * follows it to the right edge. `daily` has a minimum width, so the amounts stay in one column
 * even where the percentage is an empty text.
 */
const styles = StyleSheet.create({
  label: { marginHorizontal: layout.gutter },
  header: { minHeight: layout.rowMin, flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  turned: { transform: [{ rotate: '180deg' }] },
  line: {
    flexDirection: 'row',
    alignItems: 'baseline',
    gap: space.s2,
    paddingVertical: space.s2,
    borderTopWidth: 1,
  },
  part: { marginLeft: space.s4 },
  name: { flex: 1 },
  daily: { minWidth: 48, textAlign: 'right' },
  note: { paddingVertical: space.s2 },
})
