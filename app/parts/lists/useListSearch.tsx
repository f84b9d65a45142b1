import { HeaderControl } from '@fendles/design'
import { SearchField } from '@fendles/design/controls/SearchField'
import { SearchIcon } from '@fendles/design/glyphs/icons'
import { space } from '@fendles/design/tokens'
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useScreenBack } from '../../base/frame/navigation/useScreenBack'
import type { ChangeView, ListChoices } from './useListView'

/**
 * Searches a list while one types, by a field of the kind `words`. What is typed is a filter like any
 * other, so that the list counts, names and takes off what it hides.
 */
export function useListSearch({ view, isKnown, change }: ListChoices, field: string) {
  const [query, setQuery] = useState<string | null>(null)

  function search(typed: string | null): void {
    setQuery(typed)
    change(({ filters }) => ({ filters: { ...filters, [field]: wordsOf(typed ?? '') } }))
  }

  /** Whoever takes off a word, or all filters, elsewhere on the page finds it gone from the field too. */
  const changeElsewhere: ChangeView = (asked) =>
    change((latest) => {
      const next = typeof asked === 'function' ? asked(latest) : asked
      const [before, after] = [latest, { ...latest, ...next }].map(({ filters }) =>
        (filters[field] ?? []).join(' '),
      )
      if (query !== null && after !== undefined && after !== before) setQuery(after)
      return next
    })
  useScreenBack(query !== null, () => search(null))
  // Other filters stay for the next visit. What one looked for once doesn't.
  const forget = useEffectEvent(() => {
    if (query) search(null)
  })
  useEffect(() => () => forget(), [])

  return {
    /** For the rest of the page. */
    choices: { view, isKnown, change: changeElsewhere },
    isSearched: query !== null || (view.filters[field] ?? []).length > 0,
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
        <View style={styles.field}>
          <SearchField value={query} onChangeText={search} autoFocus testID="list-search-field" />
        </View>
      ),
  }
}

/** Each once: a chip takes it off. */
function wordsOf(typed: string): string[] {
  const words = typed.split(/\s+/).flatMap((word) => word.replace(/^@+/, '') || [])
  return [...new Set(words)]
}

const styles = StyleSheet.create({ field: { paddingTop: space.s1, paddingBottom: space.s4 } })
