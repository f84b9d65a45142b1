import type { Instant } from '@fendles/core/dates/zones'
import type { FendleId } from '@fendles/core/ids/recordId'
import {
  emptySearchFilters,
  type SearchFilterChoices,
  savedDateBounds,
} from '@fendles/core/search/searchFilters'
import type { SearchQuestion } from '@fendles/core/search/searchQuestion'

export type SearchChoices = {
  text: string
  fendleId: FendleId | null
  /** Leaves out the fendles inside the chosen one. */
  onlyHere: boolean
  /** Finds only tasks and notes with open tasks. */
  onlyTasks: boolean
  filters: SearchFilterChoices
}

export const NO_CHOICES: SearchChoices = {
  text: '',
  fendleId: null,
  onlyHere: false,
  onlyTasks: false,
  filters: emptySearchFilters(),
}

export type SearchParams = { q?: string; fendle?: FendleId; kind?: string }

export function choicesFromParams({ q = '', fendle, kind }: SearchParams): SearchChoices {
  return { ...NO_CHOICES, text: q, fendleId: fendle || null, onlyTasks: kind === 'tasks' }
}

export function questionOf(
  { text, fendleId, onlyHere, onlyTasks, filters }: SearchChoices,
  now: Instant,
  zone: string,
): SearchQuestion {
  const { kinds, content, includeArchived } = filters
  return {
    text,
    fendleId: fendleId ?? undefined,
    onlyHere: (fendleId !== null && onlyHere) || undefined,
    hasTask: onlyTasks || undefined,
    kinds: kinds.length > 0 ? kinds : undefined,
    content,
    // An invalid date range has no effect.
    ...savedDateBounds(filters, now, zone),
    includeArchived,
  }
}
