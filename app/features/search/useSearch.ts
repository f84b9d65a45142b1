import {
  EMPTY_SEARCH_ANSWER,
  type NoteHit,
  type SearchAnswer,
} from '@fendles/client/search/searchAnswer'
import { holdsAllTerms } from '@fendles/core/search/evidence'
import {
  type MeaningState,
  type SearchScreenState,
  searchScreenState,
  semanticStateFrom,
  shouldQuerySemantic,
} from '@fendles/core/search/searchOutcome'
import type { SearchQuestion } from '@fendles/core/search/searchQuestion'
import { searchTerms } from '@fendles/core/search/searchTerms'
import { useInfiniteQuery, useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { useTabSubscribed } from '../../base/frame/tabs/tabQueries'
import { useClient, useStatus } from '../../base/library/useClient'
import { useOnline } from '../../base/platform/useOnline'
import { usageEvents } from '../../base/reports/usageEvents'
import { type ConversationHit, useFoundConversations } from './foundConversations'
import {
  HERE,
  RELATED,
  relatedQuery,
  searchByMeaningQuery,
  searchHereQuery,
  spellingQuery,
} from './searchQueries'

type Search = {
  state: SearchScreenState
  answer: SearchAnswer
  /** The answer is to this very question, and not to the one before. */
  isAnswered: boolean
  conversations: ConversationHit[]
  /** Notes with the words in a picture, file or page, which only the server has read. */
  inFiles: NoteHit[]
  /** Notes that only the server found, by their meaning. */
  related: NoteHit[]
  /** How the search by meaning goes, in the words of `semanticStatusLine`. */
  meaning: MeaningState
  /** The query as it was probably meant, where nothing was found. */
  suggestion: { query: string; matches: number } | null
  tryAgain(): void
  /** Has the server look for more by meaning. */
  lookFurther(): void
}

/** Answers a question from this device, and adds what the server finds. */
export function useSearch(question: SearchQuestion, limit: number): Search {
  const client = useClient()
  const { firstLoadComplete, searchIndex } = useStatus()
  const isOnline = useOnline()
  const hasQuery = question.text.trim() !== ''
  const isAsked = shouldQuerySemantic({ text: question.text, isOnline })

  const here = useQuery({ ...searchHereQuery(client, question, limit), enabled: hasQuery })
  const server = useInfiniteQuery({ ...searchByMeaningQuery(question), enabled: isAsked })
  const known = useQuery({ ...relatedQuery(client, question, server.data), enabled: isAsked })
  useFollowedLibrary()
  useTold(here.isError, 'local')
  useTold(server.isError, 'remote')

  const found = (hasQuery && here.data) || EMPTY_SEARCH_ANSWER
  const { places: noPlaces, people: noPeople } = EMPTY_SEARCH_ANSWER
  const answer = question.hasTask ? { ...found, places: noPlaces, people: noPeople } : found
  // The note of a task that was typed as one says nothing else.
  const typed = answer.tasks.rows.filter(({ task }) => task.typedTask)
  const shown = new Set([
    ...answer.notes.rows.map(({ id }) => id),
    ...typed.map(({ task }) => task.noteId),
  ])
  const fromServer = (isAsked && known.data?.filter(({ id }) => !shown.has(id))) || []
  const terms = searchTerms(question.text)
  const inFiles = fromServer.filter((note) => isInFile(note, terms))
  const related = fromServer.filter((note) => !inFiles.includes(note))
  const { notes, shared: others, places, tasks, people } = answer
  const isAnswered = here.isSuccess && !here.isPlaceholderData
  const conversations = useFoundConversations(question.text, { isAnswered })
  const foundHere = notes.total + others.total + places.total + tasks.total + people.total
  const foundCount = foundHere + inFiles.length + conversations.length
  const hasNothing = hasQuery && isAnswered && foundCount === 0
  // Its words are those of the index.
  const canSpell = hasNothing && searchIndex === 'ready'
  const spelling = useQuery({ ...spellingQuery(client, question), enabled: canSpell })

  const { isError, isFetching, isFetchingNextPage } = server
  // Before the notes are read that the server found, nobody knows whether there are any.
  const isKnown = !server.isPlaceholderData && known.isSuccess && !known.isPlaceholderData
  const meaning = semanticStateFrom({
    isAsked,
    isOnline,
    isError,
    isFetching,
    answer: isKnown && !isFetchingNextPage ? server.data : undefined,
  })
  const state = searchScreenState({
    hasQuery,
    foundCount,
    relatedCount: related.length,
    semantic: meaning,
    isSearchingLocal: here.isPending || here.isPlaceholderData,
    localFailed: here.isError,
    localFilling: !firstLoadComplete || searchIndex !== 'ready',
  })
  function tryAgain() {
    here.refetch()
    if (isAsked) server.refetch()
  }
  const suggestion = (canSpell && spelling.data) || null
  const lookFurther = () => void server.fetchNextPage()
  return {
    state,
    answer,
    isAnswered,
    conversations,
    inFiles,
    related,
    meaning,
    suggestion,
    tryAgain,
    lookFurther,
  }
}

const IN_FILES = new Set(['file', 'photo', 'source'])

function isInFile({ matchedIn, snippet }: NoteHit, terms: readonly string[]): boolean {
  return IN_FILES.has(matchedIn) && holdsAllTerms(snippet, terms)
}

const FOLLOWED = [
  'items',
  'entities',
  'item_entities',
  'item_categories',
  'recordings',
  'shared_note_copies',
]
/** During a download changes come faster than answers. */
const FOLLOW_EVERY_MS = 300

/** A ticked task or a changed note shows soon. */
function useFollowedLibrary(): void {
  const { db } = useClient()
  const queries = useQueryClient()
  const isShown = useTabSubscribed()
  useEffect(() => {
    // While somebody writes in a note that was found, each word would search again.
    if (!isShown) return
    let timer: ReturnType<typeof setTimeout> | undefined
    const readAgain = () => {
      timer = undefined
      void queries.invalidateQueries({ queryKey: HERE })
      void queries.invalidateQueries({ queryKey: RELATED })
    }
    readAgain()
    const stop = db.onChange(FOLLOWED, () => {
      if (timer === undefined) timer = setTimeout(readAgain, FOLLOW_EVERY_MS)
    })
    return () => {
      stop()
      clearTimeout(timer)
    }
  }, [db, queries, isShown])
}

function useTold(isError: boolean, reason: 'local' | 'remote'): void {
  useEffect(() => {
    if (isError) usageEvents.track('error_shown', { where: 'search', reason })
  }, [isError, reason])
}
