import type { SearchScreenState } from '@fendles/core/search/searchOutcome'
import { PageSkeleton } from '@fendles/design/skeleton/PageSkeleton'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { openAiSettings } from '../../base/person/aiOffMessage'
import { useOnline } from '../../base/platform/useOnline'
import { useEveryFendle } from '../../parts/sharing/everyFendle'
import { NewestNotes } from './NewestNotes'
import { pickedFilters } from './pickedFilters'
import { RecentSearches } from './RecentSearches'
import { SearchFoot } from './SearchFoot'
import { SearchStandIn, Suggestion } from './SearchStandIn'
import { NO_CHOICES, type SearchChoices } from './searchChoices'
import { standInFor } from './standIn'
import type { SearchResults } from './useSearchResults'

type Props = {
  results: SearchResults
  choices: SearchChoices
  onChange(change: Partial<SearchChoices>): void
}

/** Shown below the results, or instead of them if there are none. */
export function SearchRest({ results, choices, onChange }: Props) {
  const { items, suggestion, answer, tryAgain, lookFurther } = results
  const { filters } = choices
  const isOnline = useOnline()
  const { data: fendles } = useEveryFendle()
  const { state, text } = useSettledOutcome({ state: results.state, text: choices.text })
  const fendle = choices.fendleId && fendles.byId.get(choices.fendleId)?.name
  const narrowedTo = [
    ...(fendle ? [fendle] : []),
    ...(choices.onlyTasks ? ['Tasks'] : []),
    ...pickedFilters(filters).map(({ label }) => label),
  ]
  const foot = (
    <SearchFoot
      searchByMeaning={results.searchByMeaning}
      // With only related notes, the number of archived matches is already shown above the list.
      archived={results.state === 'no-exact-matches-with-related' ? 0 : answer.archived}
      onWithArchived={() => onChange({ filters: { ...filters, includeArchived: true } })}
      onRetry={tryAgain}
      onFurther={lookFurther}
    />
  )
  if (items.length > 0) return foot
  if (state === 'idle')
    return (
      <>
        <RecentSearches onPick={(recent) => onChange({ text: recent })} />
        <NewestNotes filter={results.question} narrowedTo={narrowedTo} />
      </>
    )
  if (state === 'searching') return <PageSkeleton rows={6} />
  const standIn = standInFor(state, { text, filters: narrowedTo, isOnline })
  if (!standIn) return null
  return (
    <View style={styles.standIn}>
      <SearchStandIn
        {...standIn}
        onAction={{
          retry: tryAgain,
          clearFilters: () => onChange({ ...NO_CHOICES, text: choices.text }),
          openAiSettings,
          lookFurther,
        }}
      />
      {suggestion && (
        // Without this wrapper, the button would be aligned to the left.
        <View>
          <Suggestion query={suggestion} onPick={(query) => onChange({ text: query })} />
        </View>
      )}
      {answer.archived > 0 && foot}
    </View>
  )
}

type Outcome = { state: SearchScreenState; text: string }

/** Keeps the previous outcome during the next search, unless that search is slow. */
function useSettledOutcome({ state, text }: Outcome): Outcome {
  const isSearching = state === 'searching' || state === 'searching-deeper'
  const showsLoading = useReadWait(isSearching)
  const [last, setLast] = useState<Outcome>({ state: 'idle', text: '' })
  if (!isSearching && (last.state !== state || last.text !== text)) setLast({ state, text })
  if (state === 'idle') return { state, text }
  if (showsLoading) return { state: isSearching ? state : 'searching-deeper', text }
  return isSearching ? last : { state, text }
}

const styles = StyleSheet.create({
  standIn: { alignItems: 'center', gap: space.s3 },
})
