import type { ThingId } from '@fendles/core/ids/recordId'
import type { SearchQuestion } from '@fendles/core/search/searchQuestion'
import { readSearchTerms, withoutIndex } from '@fendles/core/search/searchTerms'
import type { LibraryReader } from '../database/port'
import { isSearchIndexBuilt } from '../database/searchIndex'
import { insideWords } from './insideWords'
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
  /** Stops the search. The promise then rejects. */
  signal?: AbortSignal
  /** Called if the full-text index failed and a slower search is used instead. */
  onIndexFailed?: (error: unknown) => void
}

/** Searches the library on this device, without the server. */
export async function searchHere(
  db: LibraryReader,
  question: SearchQuestion,
  { limit, shownTasks = [], signal, onIndexFailed }: SearchOptions,
): Promise<SearchAnswer> {
  const query = readSearchTerms(question.text)
  if (query.match === null && query.inside.length === 0) return EMPTY_SEARCH_ANSWER
  const wanted = { query, limit, shownTasks, signal }
  try {
    // At the same time, because each answer of the database takes a moment to arrive.
    const [isIndexed, answer] = await Promise.all([
      isSearchIndexBuilt(db),
      search(db, question, wanted),
    ])
    if (isIndexed) {
      const similar = query.match !== null && isEmpty(answer) ? await insideWords(db, query) : null
      signal?.throwIfAborted()
      return similar ? await search(db, question, { ...wanted, query: similar }) : answer
    }
  } catch (error) {
    signal?.throwIfAborted()
    // Until the first download has finished, there is no index.
    if (await isSearchIndexBuilt(db)) {
      if (query.match === null) throw error
      onIndexFailed?.(error)
    }
  }
  return search(db, question, { ...wanted, query: withoutIndex(query, question.text) })
}

function isEmpty({ notes, shared, places, tasks, people, archived }: SearchAnswer): boolean {
  const lists = [notes, shared, places, tasks, people]
  return archived === 0 && lists.every(({ total }) => total === 0)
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
