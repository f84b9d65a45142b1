import type { ThingId } from '@fendles/core/ids/recordId'
import type { SearchQuestion } from '@fendles/core/search/searchQuestion'
import { readSearchTerms, withoutIndex } from '@fendles/core/search/searchTerms'
import type { LibraryReader } from '../database/port'
import { isSearchIndexBuilt } from '../database/searchIndex'
import { EMPTY_SEARCH_ANSWER, type LibrarySearch, type SearchAnswer } from './searchAnswer'
import { searchNotes } from './searchNotes'
import { searchPeople } from './searchPeople'
import { searchPlaces } from './searchPlaces'
import { searchSharedNotes } from './searchSharedNotes'
import { searchTasks } from './searchTasks'

type SearchOptions = {
  /** The maximum number of results of each kind, such as notes, not counting `shownTasks`. */
  limit: number
  /** Tasks that are already on screen. They stay in the results when they are ticked. */
  shownTasks?: readonly ThingId[]
  /** Called if the full-text index failed and a slower search is used instead. */
  onIndexFailed?: (error: unknown) => void
}

/** Searches the library on this device, without the server. */
export async function searchHere(
  db: LibraryReader,
  question: SearchQuestion,
  { limit, shownTasks = [], onIndexFailed }: SearchOptions,
): Promise<SearchAnswer> {
  const query = readSearchTerms(question.text)
  if (query.match === null && query.inside.length === 0) return EMPTY_SEARCH_ANSWER
  const unindexed = { query: withoutIndex(query, question.text), limit, shownTasks }
  // Until the first download has finished, there is no index.
  if (!(await isSearchIndexBuilt(db))) return search(db, question, unindexed)
  try {
    return await search(db, question, { query, limit, shownTasks })
  } catch (error) {
    if (query.match === null) throw error
    onIndexFailed?.(error)
    return search(db, question, unindexed)
  }
}

async function search(
  db: LibraryReader,
  question: SearchQuestion,
  wanted: LibrarySearch,
): Promise<SearchAnswer> {
  const [notes, shared, places, tasks, people] = await Promise.all([
    searchNotes(db, question, wanted),
    searchSharedNotes(db, question, wanted),
    searchPlaces(db, question, wanted),
    searchTasks(db, question, wanted),
    searchPeople(db, question, wanted),
  ])
  return { ...notes, shared, places, tasks, people }
}
