import type { ThingKind } from './thingKinds'
import { OBJECT_STATES_BY_KIND } from './thingStates'

/** A chip above a list of things. */
export type StateFilter = {
  key: string
  label: string
  /** The states it covers; null stands for no state. */
  match: readonly (string | null)[]
}

const VISITED_FILTERS: readonly StateFilter[] = [
  { key: 'unvisited', label: 'Unvisited', match: [null] },
  { key: 'visited', label: 'Visited', match: ['visited'] },
]

export const OBJECT_STATE_FILTERS_BY_KIND: Record<ThingKind, readonly StateFilter[]> = {
  person: [],
  org: [],
  topic: [],
  other: [],
  task: [],
  place: VISITED_FILTERS,
  recipe: [{ key: 'made', label: 'Made', match: ['made'] }],
  book: [
    { key: 'reading', label: 'Reading', match: ['reading'] },
    { key: 'to_read', label: 'To read', match: [null] },
    { key: 'read', label: 'Read', match: ['read'] },
  ],
  movie_tv: [
    { key: 'to_watch', label: 'To watch', match: [null] },
    { key: 'watched', label: 'Watched', match: ['watched'] },
  ],
  product: [
    { key: 'saved', label: 'Saved', match: [null, 'considering'] },
    { key: 'purchased', label: 'Purchased', match: ['owned'] },
  ],
  article_paper: [
    { key: 'unread', label: 'Unread', match: [null] },
    { key: 'read', label: 'Read', match: ['read'] },
  ],
  podcast: [
    { key: 'to_listen', label: 'To listen', match: [null] },
    { key: 'listening', label: 'Listening', match: ['listening'] },
    { key: 'listened', label: 'Listened', match: ['listened'] },
  ],
  event: [
    { key: 'upcoming', label: 'Upcoming', match: [null] },
    { key: 'attended', label: 'Attended', match: ['attended'] },
  ],
  website: VISITED_FILTERS,
}

export function objectStateFiltersForKind(kind: ThingKind): readonly StateFilter[] {
  return OBJECT_STATE_FILTERS_BY_KIND[kind]
}

export function objectStateFilterByKey(kind: ThingKind, key: string): StateFilter | null {
  return OBJECT_STATE_FILTERS_BY_KIND[kind].find((filter) => filter.key === key) ?? null
}

export function matchesObjectStateFilter(filter: StateFilter, state: string | null): boolean {
  return filter.match.includes(state)
}

/** The states whose things show up only while no chip is chosen. */
export function chipUnreachableStates(kind: ThingKind): string[] {
  return OBJECT_STATES_BY_KIND[kind].filter(
    (state) =>
      !OBJECT_STATE_FILTERS_BY_KIND[kind].some((filter) => matchesObjectStateFilter(filter, state)),
  )
}
