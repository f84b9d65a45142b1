import { StyleSheet, View } from 'react-native'
import { grid } from '../grid'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { AppText } from '../type/AppText'
import { families, trackingPx } from '../type/typography'
import { type ActiveFilter, emptyStateCopy } from './emptyStateCopy'

type Props = {
  /** The plural of what the list contains, in lower case, such as "places". */
  kindLabel: string
  filters: readonly ActiveFilter[]
  onClearFilters?(): void
}

/** Shown instead of a list's rows when its filters match nothing. */
export function EmptyStateBlock({ kindLabel, filters, onClearFilters }: Props) {
  const { color } = useTheme()
  if (filters.length === 0) return null
  const { headline, subLine } = emptyStateCopy(kindLabel, filters)
  return (
    <View style={styles.block}>
      <AppText role="heading" style={[styles.headline, { color: color.ink }]}>
        {headline}
      </AppText>
      {subLine !== null && (
        <AppText style={[styles.small, styles.subLine, { color: color.tertiary }]}>
          {subLine}
        </AppText>
      )}
      <ClearFiltersButton color={color.ink} onPress={onClearFilters} />
    </View>
  )
}

function ClearFiltersButton({ color, onPress }: { color: string; onPress?(): void }) {
  return (
    <PlainPressable
      target="glyph"
      onPress={onPress}
      testID="empty-state-clear-filters"
      style={styles.clear}
    >
      {/* Underlines an inner view, because the pressable's rounded corners would bend the line. */}
      <View style={[styles.underlined, { borderColor: color }]}>
        <AppText style={[styles.small, styles.clearWords, { color }]}>Clear filters</AppText>
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  block: { alignItems: 'flex-start', marginHorizontal: grid.margin },
  headline: {
    fontFamily: families.chivoExtraBold,
    fontSize: 18,
    lineHeight: 24,
    letterSpacing: trackingPx(18),
  },
  small: {
    fontFamily: families.sans,
    fontSize: 12,
    lineHeight: 16,
    letterSpacing: trackingPx(12),
  },
  subLine: { marginTop: 6 },
  clear: { marginTop: 14 },
  underlined: { paddingBottom: 3, borderBottomWidth: 1 },
  clearWords: { fontFamily: families.sansSemiBold },
})
