import { parseRecentSearches, recentSearchesRead } from '@fendles/client/search/recentSearches'
import { ACTION } from '@fendles/core/wording/action'
import { AppText, EmptyState } from '@fendles/design'
import { ClearIcon, SearchIcon, TimeIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useRead } from '../../base/library/useRead'
import { useChangeRecentSearches } from './useChangeRecentSearches'

export function RecentSearches({ onPick }: { onPick(text: string): void }) {
  const { data: searches, isError, refetch } = useRead(recentSearchesRead(), parseSearches)
  const change = useChangeRecentSearches()
  if (searches === null || isError)
    return (
      <EmptyState
        glyph={SearchIcon}
        headline="Couldn’t read your recent searches"
        action={
          searches === null
            ? { label: 'Clear them', onPress: () => change({ clear: true }) }
            : { label: ACTION.tryAgain, onPress: refetch }
        }
      />
    )
  if (searches.length === 0) return null
  return (
    <View testID="recent-searches">
      <Head onClear={() => change({ clear: true })} />
      {searches.map((text) => (
        <RecentSearch
          key={text}
          text={text}
          onPick={() => onPick(text)}
          onRemove={() => change({ remove: text })}
        />
      ))}
    </View>
  )
}

/** Null if the stored searches can't be read. */
function parseSearches(rows: { value: string }[]): string[] | null {
  try {
    return parseRecentSearches(rows)
  } catch {
    return null
  }
}

function Head({ onClear }: { onClear(): void }) {
  const { secondary } = useTheme().color
  return (
    <View style={styles.head}>
      <AppText type="headline" role="heading" aria-level={2}>
        Recent searches
      </AppText>
      <PlainPressable target="glyph" aria-label="Clear recent searches" onPress={onClear}>
        <AppText type="footnote" color={secondary}>
          Clear
        </AppText>
      </PlainPressable>
    </View>
  )
}

type RowProps = { text: string; onPick(): void; onRemove(): void }

function RecentSearch({ text, onPick, onRemove }: RowProps) {
  const { secondary, tertiary, hairline } = useTheme().color
  return (
    <View style={styles.row}>
      <PlainPressable
        target="row"
        aria-label={`Search for ${text}`}
        onPress={onPick}
        style={styles.search}
      >
        <TimeIcon color={tertiary} size={icon.row} />
        <AppText type="callout" numberOfLines={1} style={styles.text}>
          {text}
        </AppText>
      </PlainPressable>
      <PlainPressable
        target="glyph"
        aria-label={`Remove ${text}`}
        onPress={onRemove}
        style={styles.remove}
      >
        <ClearIcon color={secondary} size={icon.mark} />
      </PlainPressable>
      <RowSeparator color={hairline} left={0} right={0} />
    </View>
  )
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    paddingVertical: space.s2,
  },
  row: { flexDirection: 'row' },
  search: {
    flex: 1,
    minHeight: layout.rowDense,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
  },
  text: { flex: 1 },
  remove: { width: size.control, alignItems: 'center', justifyContent: 'center' },
})
