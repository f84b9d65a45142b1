import type { FendleId } from '../ids/recordId'
import type { SearchNoteType, SearchSource } from './searchFilters'

export type SearchFilter = {
  /** Only notes on this fendle or on one nested in it. */
  fendleId?: FendleId
  /** Excludes nested fendles. */
  onlyHere?: boolean
  /** Only notes with an open task. */
  hasTask?: true
  kinds?: readonly SearchNoteType[]
  content?: SearchSource
  savedAfter?: string
  /** Exclusive. */
  savedBefore?: string
  /** Only applies to tasks in the results. */
  taskStatus?: 'open' | 'done'
  /** Without this, archived notes are only counted. */
  includeArchived?: boolean
}

export type SearchQuestion = SearchFilter & { text: string }

/** Whether only some notes are searched. Searching archived notes too doesn't count. */
export function hasFilter(filter: SearchFilter): boolean {
  return searchFilterKey({ ...filter, includeArchived: false }) !== NO_FILTER
}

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

const NO_FILTER = searchFilterKey({})
