import { clipTitle } from '@fendles/core/note-titles/clipTitle'
import { didYouMeanLabel } from '@fendles/core/search/spelling'
import { count as countWords } from '@fendles/core/wording/count'
import { AppText, EmptyState } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { SearchIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { STAND_IN_ACTIONS, type StandIn, type StandInAction } from './standIn'

type SuggestionProps = { query: string; onPick(query: string): void }

export function Suggestion({ query, onPick }: SuggestionProps) {
  return (
    <TextButton
      tone="accent"
      inset={false}
      label={didYouMeanLabel(query)}
      onPress={() => onPick(query)}
      testID="did-you-mean"
    />
  )
}

type Props = StandIn & { onAction: Record<StandInAction, () => void> }

export function SearchStandIn({ headline, line, action, onAction }: Props) {
  return (
    <View style={styles.standIn}>
      <EmptyState
        announce
        glyph={SearchIcon}
        headline={headline}
        line={line}
        action={action && { label: STAND_IN_ACTIONS[action], onPress: onAction[action] }}
        testID="search-stand-in"
      />
    </View>
  )
}

type NoExactMatchesProps = {
  text: string
  suggestion: string | null
  /** The number of archived notes that contain the words. */
  archived: number
  onPick(query: string): void
  onWithArchived(): void
}

/** Shown above related notes if no note contains the words. */
export function NoExactMatches({ text, suggestion, archived, ...on }: NoExactMatchesProps) {
  return (
    <View style={styles.head}>
      <AppText type="footnote" role="status" color={useTheme().color.secondary}>
        {`No exact matches for "${clipTitle(text.trim())}"`}
      </AppText>
      {suggestion && <Suggestion query={suggestion} onPick={on.onPick} />}
      <WithArchived count={archived} onPress={on.onWithArchived} />
    </View>
  )
}

export function WithArchived({ count, onPress }: { count: number; onPress(): void }) {
  if (count === 0) return null
  const label = `Show ${countWords(count, 'archived note')} too`
  return <TextButton label={label} inset={false} onPress={onPress} />
}

const styles = StyleSheet.create({
  // Makes long search texts wrap.
  standIn: { maxWidth: '100%' },
  head: { paddingTop: space.s2, gap: space.s2 },
})
