import { HeaderControl } from '@fendles/design'
import { SearchField } from '@fendles/design/controls/SearchField'
import { SearchIcon } from '@fendles/design/glyphs/icons'
import { useEffect, useEffectEvent, useState } from 'react'
import { useScreenBack } from '../../base/frame/navigation/useScreenBack'
import type { ChangeView, ListChoices } from './useListView'

/**
 * The typed words become a filter, so people can see and remove them like any other filter.
 * `fieldId` is the id of a list field of kind `words`.
 */
export function useListSearch({ view, isKnown, change }: ListChoices, fieldId: string) {
  const [query, setQuery] = useState<string | null>(null)

  function search(typed: string | null): void {
    setQuery(typed)
    change(({ filters }) => ({ filters: { ...filters, [fieldId]: wordsOf(typed ?? '') } }))
  }

  /** For changes made outside the search field. If the searched words change, updates the field. */
  const changeElsewhere: ChangeView = (update) =>
    change((latest) => {
      const next = typeof update === 'function' ? update(latest) : update
      const [before, after] = [latest, { ...latest, ...next }].map(({ filters }) =>
        (filters[fieldId] ?? []).join(' '),
      )
      if (query !== null && after !== undefined && after !== before) setQuery(after)
      return next
    })
  useScreenBack(query !== null, () => search(null))
  // Leaving the page clears the search. Other filters are kept for the next visit.
  const forget = useEffectEvent(() => {
    if (query) search(null)
  })
  useEffect(() => () => forget(), [])

  return {
    /** For the other controls on the page. */
    choices: { view, isKnown, change: changeElsewhere },
    isSearched: query !== null || (view.filters[fieldId] ?? []).length > 0,
    control: (
      <HeaderControl
        glyph={SearchIcon}
        label="Search this list"
        onPress={() => search(query === null ? '' : null)}
        testID="list-search"
      />
    ),
    field:
      query === null ? undefined : (
        <SearchField value={query} onChangeText={search} autoFocus testID="list-search-field" />
      ),
  }
}

/** Returns each word only once, because the page shows one chip per word. */
function wordsOf(typed: string): string[] {
  const words = typed.split(/\s+/).flatMap((word) => word.replace(/^@+/, '') || [])
  return [...new Set(words)]
}
