import { SEARCH_SEMANTIC_MIN_QUERY_LENGTH } from '../limits/limits'
import type { SearchByMeaningResponse, SearchHit } from '../wire/search'
import { numberWording } from '../wording/count'

/** The progress of the server's search by meaning. */
export type MeaningState =
  | { status: 'skipped'; reason: 'too-short' | 'offline' }
  | { status: 'pending' | 'error' }
  | { status: 'unavailable'; isAiOff: boolean }
  | { status: 'ready'; rows: SearchHit[]; partialSources: string[]; hasMore: boolean }

/** Many languages without capital letters have shorter words: "京都", "桜", "يد". */
const SHORT_WORD = /\p{Script=Han}|\p{Lo}{2}/u

export function shouldQuerySemantic({ text, isOnline }: { text: string; isOnline: boolean }) {
  const isLongEnough = text.trim().length >= SEARCH_SEMANTIC_MIN_QUERY_LENGTH
  return isOnline && (isLongEnough || SHORT_WORD.test(text))
}

export type MeaningFacts = {
  /** The result of `shouldQuerySemantic`. */
  isAsked: boolean
  isOnline: boolean
  /** The server's response to this query. Undefined until all requested results have loaded. */
  answer: SearchByMeaningResponse | undefined
  isError: boolean
  isFetching: boolean
}

export function semanticStateFrom(facts: MeaningFacts): MeaningState {
  const { isAsked, isOnline, answer, isError, isFetching } = facts
  if (!isAsked) return { status: 'skipped', reason: isOnline ? 'too-short' : 'offline' }
  if (isError) return { status: 'error' }
  if (!answer || (isFetching && answer.results.length === 0)) return { status: 'pending' }
  const { results: rows, partialSources = [], hasMore } = answer
  if (!answer.semanticAvailable) {
    return { status: 'unavailable', isAiOff: answer.unavailableReason === 'ai_off' }
  }
  if (couldNotFinish(partialSources) && rows.length === 0) return { status: 'error' }
  return { status: 'ready', rows, partialSources, hasMore }
}

/** A value in `partialSources`: the server is still reading some saved pages. */
export const UNREAD_SOURCES = 'unread_sources'

const couldNotFinish = (partialSources: readonly string[]) =>
  partialSources.some((source) => source !== UNREAD_SOURCES)

export type SearchScreenState =
  | 'idle'
  | 'keyword-only'
  | 'keyword-plus-related'
  | 'no-exact-matches-with-related'
  | 'searching'
  | 'local-error'
  | 'remote-error'
  | 'searching-deeper'
  | 'remote-unavailable'
  | 'remote-ai-off'
  | 'library-filling'
  | 'no-results'
  | 'sources-unread'
  | 'offline-no-local-match'
  | 'more-results-available'

export type SearchFacts = {
  hasQuery: boolean
  isSearchingLocal: boolean
  localFailed: boolean
  /** How many results of any kind were found by their words: notes, places, tasks and so on. */
  foundCount: number
  /** How many notes were found only by meaning. */
  relatedCount: number
  semantic: MeaningState
  /** The library is still being downloaded or indexed. */
  localFilling: boolean
}

export function searchScreenState(facts: SearchFacts): SearchScreenState {
  const { hasQuery, foundCount, relatedCount, semantic } = facts
  if (!hasQuery) return 'idle'
  if (foundCount > 0) return relatedCount > 0 ? 'keyword-plus-related' : 'keyword-only'
  if (relatedCount > 0) {
    // "Nothing found" would be wrong before this device has searched everything.
    const hasLooked = !facts.isSearchingLocal && !facts.localFailed && !facts.localFilling
    return hasLooked ? 'no-exact-matches-with-related' : 'keyword-plus-related'
  }
  if (facts.isSearchingLocal) return 'searching'
  if (facts.localFailed) return 'local-error'
  switch (semantic.status) {
    case 'pending':
      return 'searching-deeper'
    case 'error':
      return 'remote-error'
    case 'unavailable':
      return semantic.isAiOff ? 'remote-ai-off' : 'remote-unavailable'
    case 'skipped':
      if (facts.localFilling) return 'library-filling'
      return semantic.reason === 'offline' ? 'offline-no-local-match' : 'no-results'
    case 'ready':
      if (facts.localFilling) return 'library-filling'
      if (semantic.hasMore) return 'more-results-available'
      return semantic.partialSources.length > 0 ? 'sources-unread' : 'no-results'
  }
}

const UNREAD = 'Some saved sources may not have been fully read.'
export const UNREAD_WORDING = `${UNREAD} Search covers the available text.`
const UNFINISHED = 'Search could not finish. These are the results found so far.'
const UNREAD_AND_UNFINISHED = `${UNREAD} Search also could not finish searching the available text.`

function incompleteWording(partialSources: readonly string[]): string | null {
  if (partialSources.length === 0) return null
  if (!partialSources.includes(UNREAD_SOURCES)) return UNFINISHED
  return couldNotFinish(partialSources) ? UNREAD_AND_UNFINISHED : UNREAD_WORDING
}

export const AI_OFF_WORDING = 'Search by meaning needs AI, which is off.'

/** Null if the search is complete or the device is offline. */
export function semanticStatusLine(state: MeaningState): string | null {
  switch (state.status) {
    case 'pending':
      return 'Searching by meaning'
    case 'error':
      return "couldn't reach the server to search by meaning"
    case 'unavailable':
      return state.isAiOff ? AI_OFF_WORDING : "this server can't search by meaning yet"
    case 'skipped':
      return state.reason === 'offline' ? null : 'Type a word to search by meaning'
    case 'ready':
      return incompleteWording(state.partialSources)
  }
}

/** Null if all matches are visible. */
export function shownCountLabel(shown: number, total: number, noun: string): string | null {
  return total > shown ? `Showing ${shown} of ${numberWording(total)} ${noun}` : null
}
