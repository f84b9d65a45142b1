import { searchFilterKey } from '@fendles/core/search/searchQuestion'
import { useState } from 'react'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { useToday } from '../../base/dates/useToday'
import { useHeldWhileTicking } from '../../parts/tasks/freshTicks'
import { useKeptOrder } from './keptOrder'
import { questionOf, type SearchChoices } from './searchChoices'
import { type Band, FIRST_ROWS, searchItems } from './searchItems'
import { SEARCH_PAGE } from './searchQueries'
import { useSearch } from './useSearch'

export type SearchResults = ReturnType<typeof useSearchResults>

/** What was found, as a list. It changes only from one answer to the next. */
export function useSearchResults(choices: SearchChoices) {
  const tz = useActiveTimezone()
  const now = useToday(tz)
  const question = questionOf(choices, now, tz)
  const asked = `${searchFilterKey(question)} ${question.text.trim()}`
  const [grown, setGrown] = useState({ asked, shown: FIRST_ROWS })
  const shown = grown.asked === asked ? grown.shown : FIRST_ROWS

  const { files, related: relatedShown, ...here } = shown
  const search = useSearch(question, Math.max(...Object.values(here)))
  const { answer, conversations, inFiles, related, isAnswered } = useHeldWhileTicking(search)
  const tasks = useKeptOrder(
    answer.tasks.rows.map(({ task }) => task),
    { asked, isAnswered },
  )
  return {
    ...search,
    question,
    /** Changes with every other question. */
    asked,
    items: searchItems({ answer, tasks, conversations, inFiles, related }, shown, { now, tz }),
    lookFurther() {
      search.lookFurther()
      const further = { files: files + SEARCH_PAGE, related: relatedShown + SEARCH_PAGE }
      setGrown({ asked, shown: { ...shown, ...further } })
    },
    showMore: (band: Band) =>
      setGrown({ asked, shown: { ...shown, [band]: shown[band] + SEARCH_PAGE } }),
  }
}
