import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { didYouMean } from '@fendles/client/search/didYouMean'
import { recentNoteHits, relatedNoteHits } from '@fendles/client/search/noteHits'
import type { SearchAnswer } from '@fendles/client/search/searchAnswer'
import { searchHere } from '@fendles/client/search/searchHere'
import {
  type SearchFilter,
  type SearchQuestion,
  searchFilterKey,
} from '@fendles/core/search/searchQuestion'
import type { SearchByMeaningResponse } from '@fendles/core/wire/search'
import { infiniteQueryOptions, keepPreviousData, queryOptions } from '@tanstack/react-query'
import { api } from '../../base/api/api'
import { usageEvents } from '../../base/reports/usageEvents'

/** Who types on asks something else, so nobody needs an answer to every letter. */
const HERE_AFTER_MS = 60
/** The server is asked once the person pauses. */
const SERVER_AFTER_MS = 350

type Library = Pick<LibraryClient, 'db'>

/** How many rows of each kind come first, and how many more each time. */
export const SEARCH_PAGE = 20

export const HERE = ['search', 'here']

/** What this device finds. The answer before stays until there is a new one. */
export function searchHereQuery({ db }: Library, question: SearchQuestion, limit: number) {
  return queryOptions({
    queryKey: [...HERE, ...keyOf(question), limit],
    async queryFn({ client, queryKey, signal }) {
      const shown = client.getQueryData<SearchAnswer>(queryKey)
      const isNew = limit === SEARCH_PAGE && shown === undefined
      if (isNew) await pause(HERE_AFTER_MS, signal)
      const started = performance.now()
      const answer = await searchHere(db, question, {
        limit,
        shownTasks: shown?.tasks.rows.map(({ task }) => task.id),
        onIndexFailed: console.error,
      })
      if (isNew) {
        const { notes, places, tasks } = answer
        usageEvents.track('search_ran', {
          duration_ms: Math.round(performance.now() - started),
          result_count: notes.rows.length + places.rows.length + tasks.rows.length,
          query_length: question.text.trim().length,
        })
      }
      return answer
    },
    placeholderData: keepPreviousData,
    // The library changes with every save.
    staleTime: 0,
    gcTime: 0,
    retry: false,
  })
}

const NEWEST_NOTES = 8

/** For who hasn't typed anything yet. */
export function newestNotesQuery({ db }: Library, filter: SearchFilter) {
  return queryOptions({
    queryKey: [...HERE, 'newest', searchFilterKey(filter)],
    queryFn: () => recentNoteHits(db, filter, NEWEST_NOTES),
    placeholderData: keepPreviousData,
    staleTime: 0,
    gcTime: 0,
    retry: false,
  })
}

export function spellingQuery({ db }: Library, question: SearchQuestion) {
  return queryOptions({
    queryKey: ['search', 'spelling', ...keyOf(question)],
    queryFn: () => didYouMean(db, question),
    gcTime: 0,
    retry: false,
  })
}

/** What the server finds by meaning: the best notes first, and more of them for who asks on. */
export function searchByMeaningQuery(question: SearchQuestion) {
  return infiniteQueryOptions({
    queryKey: ['search', 'meaning', ...keyOf(question)],
    async queryFn({ signal, pageParam: offset }) {
      if (offset === 0) await pause(SERVER_AFTER_MS, signal)
      return api.searchSemantic(question, { offset, signal })
    },
    initialPageParam: 0,
    getNextPageParam: (last, pages) => (last.hasMore ? resultsOf(pages).length : null),
    select: ({ pages }) => asOneAnswer(pages),
    placeholderData: whileTypingOn(question),
  })
}

const resultsOf = (pages: readonly SearchByMeaningResponse[]) =>
  pages.flatMap(({ results }) => results)

/** A note that changed its place meanwhile can be on two pages. */
function asOneAnswer(pages: readonly SearchByMeaningResponse[]) {
  const last = pages.at(-1)
  const results = [...new Map(resultsOf(pages).map((hit) => [hit.id, hit])).values()]
  return last && { ...last, results }
}

export const RELATED = ['search', 'related']

/** The same notes as this device has them. */
export function relatedQuery(
  { db }: Library,
  question: SearchQuestion,
  found: SearchByMeaningResponse | undefined,
) {
  const results = found?.results ?? []
  return queryOptions({
    queryKey: [...RELATED, ...keyOf(question), results],
    queryFn: () => relatedNoteHits(db, results, question),
    placeholderData: whileTypingOn(question),
    staleTime: 0,
    gcTime: 0,
  })
}

type Asked = { queryKey: readonly unknown[] }

/** With the same words and more letters, what was found stays until there is a new answer. */
function whileTypingOn({ text }: SearchQuestion) {
  return <Data>(before: Data | undefined, asked: Asked | undefined): Data | undefined => {
    const last = String(asked?.queryKey[2] ?? '')
    const now = text.trim()
    return last !== '' && (now.startsWith(last) || last.startsWith(now)) ? before : undefined
  }
}

function keyOf({ text, ...filter }: SearchQuestion): string[] {
  return [text.trim(), searchFilterKey(filter)]
}

/** Ends at once when nobody waits any more. */
function pause(milliseconds: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(resolve, milliseconds)
    signal.addEventListener('abort', () => {
      clearTimeout(timer)
      reject(signal.reason)
    })
  })
}
