import { Ground } from '@fendles/design/Ground'
import { closeKeyboard } from '@fendles/design/keyboard/closeKeyboard'
import { useAnnounceResults } from '@fendles/design/messages/useAnnounceResults'
import type { FlashListRef } from '@shopify/flash-list'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FrameList } from '../../base/frame/chrome/FrameList'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { SelectableList } from '../../parts/lists/selection/SelectableList'
import { useEveryFendle } from '../../parts/sharing/everyFendle'
import { FoundRow } from './FoundRow'
import { SearchFendlePicker } from './SearchFendlePicker'
import { SearchFilterSheet } from './SearchFilterSheet'
import { SearchHead } from './SearchHead'
import { SearchLane } from './SearchLane'
import { SearchRest } from './SearchRest'
import { NoExactMatches } from './SearchStandIn'
import { SourceSheet } from './SourceSheet'
import type { SearchChoices } from './searchChoices'
import { type SearchItem, toSelectableRows } from './searchItems'
import { useChangeRecentSearches } from './useChangeRecentSearches'
import { useSearchResults } from './useSearchResults'
import type { FoundSource } from './useSourcePassage'

export function SearchScreen({ initial }: { initial: SearchChoices }) {
  const [chosen, setChoices] = useState(initial)
  const { data: fendles, isFetched } = useEveryFendle()
  // The fendle may have been deleted on another device, or is no longer shared.
  const isFendleGone = isFetched && chosen.fendleId !== null && !fendles.byId.has(chosen.fendleId)
  const choices = isFendleGone ? { ...chosen, fendleId: null } : chosen
  const [sheet, setSheet] = useState<'filter' | 'fendle' | null>(null)
  const [source, setSource] = useState<FoundSource | null>(null)
  const changeRecent = useChangeRecentSearches()
  const results = useSearchResults(choices)
  const { items, searchKey, showMore } = results
  useAnnounceResults(results)
  const list = useRef<FlashListRef<SearchItem>>(null)
  /** The search whose results have been scrolled. */
  const [scrolled, setScrolled] = useState<string | null>(null)
  const change = (next: Partial<SearchChoices>) => setChoices({ ...choices, ...next })

  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls to the top for each new search
  useEffect(() => {
    list.current?.scrollToOffset({ offset: 0, animated: false })
  }, [searchKey])

  function rememberSearch(): void {
    closeKeyboard()
    changeRecent({ submit: choices.text })
  }

  const showArchived = () => change({ filters: { ...choices.filters, includeArchived: true } })

  return (
    <SelectableList rows={items.flatMap(toSelectableRows)} query={searchKey}>
      <View style={styles.page}>
        <Ground />
        <ScreenFrame
          pinned
          testID="search"
          name="Search"
          title={
            <SearchHead
              text={choices.text}
              onChange={(text) => change({ text })}
              onSubmit={rememberSearch}
            />
          }
          band={
            <SearchLane
              choices={choices}
              onChange={change}
              onFilter={() => setSheet('filter')}
              onFendle={() => setSheet('fendle')}
            />
          }
        >
          <FrameList
            ref={list}
            testID="found"
            data={items}
            keyExtractor={({ key }) => key}
            getItemType={({ kind }) => kind}
            // The server's matches arrive later and can be inserted above the row that the person is reading. Keep that
            // row in place.
            keepsScroll={scrolled === searchKey}
            onViewableItemsChanged={({ viewableItems: [first] }) => {
              if (first) setScrolled(first.index === 0 ? null : searchKey)
            }}
            renderRow={(item) => (
              <FoundRow
                item={item}
                onOpen={rememberSearch}
                onSource={setSource}
                onMore={showMore}
              />
            )}
            head={
              results.state === 'no-exact-matches-with-related' ? (
                <NoExactMatches
                  text={choices.text}
                  suggestion={results.suggestion}
                  archived={results.answer.archived}
                  onPick={(text) => change({ text })}
                  onWithArchived={showArchived}
                />
              ) : undefined
            }
            foot={<SearchRest results={results} choices={choices} onChange={change} />}
          />
        </ScreenFrame>
        <SearchFilterSheet
          visible={sheet === 'filter'}
          onClose={() => setSheet(null)}
          filters={choices.filters}
          onChange={(filters) => change({ filters })}
        />
        <SearchFendlePicker
          visible={sheet === 'fendle'}
          onClose={() => setSheet(null)}
          fendleId={choices.fendleId}
          onPick={(fendleId) => change({ fendleId, onlyHere: false })}
        />
        <SourceSheet source={source} onClose={() => setSource(null)} />
      </View>
    </SelectableList>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
})
