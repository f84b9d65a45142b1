import { searchFilterKey } from '@fendles/core/search/searchQuestion'
import { useState } from 'react'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { useToday } from '../../base/dates/useToday'
import { useHeldWhileTicking } from '../../parts/tasks/freshTicks'
import { questionOf, type SearchChoices } from './searchChoices'
import { type Band, FIRST_ROWS, searchItems } from './searchItems'
import { SEARCH_PAGE } from './searchQueries'
import { useStableOrder } from './stableOrder'
import { useSearch } from './useSearch'

export type SearchResults = ReturnType<typeof useSearchResults>

/** The rows stay the same while the person is ticking tasks. */
export function useSearchResults(choices: SearchChoices) {
  const zone = useActiveTimezone()
  const now = useToday(zone)
  const question = questionOf(choices, now, zone)
  const searchKey = `${searchFilterKey(question)} ${question.text.trim()}`
  // Sections are only expanded for the current search.
  const [expanded, setExpanded] = useState({ searchKey, shown: FIRST_ROWS })
  const shown = expanded.searchKey === searchKey ? expanded.shown : FIRST_ROWS

  const { files, related: relatedShown, ...localRows } = shown
  const search = useSearch(question, Math.max(...Object.values(localRows)))
  const { answer, isAnswered, ...found } = useHeldWhileTicking(search)
  const tasks = useStableOrder(
    answer.tasks.rows.map(({ task }) => task),
    { searchKey, isAnswered },
  )
  return {
    ...search,
    question,
    /** Changes with the search text and the filters. */
    searchKey,
    items: searchItems({ ...found, answer, tasks }, shown, { now, zone }),
    lookFurther() {
      search.lookFurther()
      const further = { files: files + SEARCH_PAGE, related: relatedShown + SEARCH_PAGE }
      setExpanded({ searchKey, shown: { ...shown, ...further } })
    },
    showMore: (band: Band) =>
      setExpanded({ searchKey, shown: { ...shown, [band]: shown[band] + SEARCH_PAGE } }),
  }
}
