import type { FendleId } from '../ids/recordId'
import type { SearchNoteType, SearchSource } from './searchFilters'

/** What narrows a search. Nothing of it is needed. */
export type SearchFilter = {
  /** Only notes on this fendle, or on one inside it. */
  fendleId?: FendleId
  /** The fendle itself counts, without those inside it. */
  onlyHere?: boolean
  /** Only notes with an open task. */
  hasTask?: true
  /** What the notes are about. */
  kinds?: readonly SearchNoteType[]
  content?: SearchSource
  savedAfter?: string
  /** That moment itself is too late. */
  savedBefore?: string
  /** Only these among the tasks found. */
  taskStatus?: 'open' | 'done'
  /** Otherwise archived notes are only counted. */
  includeArchived?: boolean
}

export type SearchQuestion = SearchFilter & { text: string }

/** Equal for filters that find the same. */
export function searchFilterKey(filter: SearchFilter): string {
  const { fendleId, onlyHere, hasTask, kinds, content, savedAfter, savedBefore } = filter
  return JSON.stringify([
    fendleId ?? null,
    onlyHere ?? false,
    hasTask ?? false,
    kinds?.toSorted() ?? [],
    content ?? null,
    savedAfter ?? null,
    savedBefore ?? null,
    filter.taskStatus ?? null,
    filter.includeArchived ?? false,
  ])
}
