import { readTime } from './readTime'
import type { ThingKind } from './thingKinds'

export const OBJECT_STATES_BY_KIND: Record<ThingKind, readonly string[]> = {
  person: [],
  place: ['visited'],
  org: [],
  topic: [],
  other: [],
  recipe: ['made'],
  movie_tv: ['watching', 'watched'],
  book: ['reading', 'read', 'abandoned'],
  product: ['considering', 'owned'],
  article_paper: ['read'],
  podcast: ['listening', 'listened'],
  event: ['attended', 'cancelled'],
  task: ['open', 'done'],
  website: ['visited'],
}

const STATE_TIME =
  /^\d{4}-\d{2}-\d{2}(?:[T ]\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?(?:Z|[+-]\d{2}:?\d{2})?)?$/

/** Every thing may be without a state. */
export function isLegalObjectState(kind: ThingKind, state: string | null): boolean {
  return state === null || OBJECT_STATES_BY_KIND[kind].includes(state)
}

/** A stored state as far as it fits the kind, which may have changed since. */
export function projectObjectState(
  kind: ThingKind,
  state: string | null | undefined,
  stateAt: string | null | undefined,
): { state: string | null; stateAt: string | null } {
  if (!state || !isLegalObjectState(kind, state)) return { state: null, stateAt: null }
  const isTime = !!stateAt && STATE_TIME.test(stateAt) && readTime(stateAt) !== null
  return { state, stateAt: isTime ? stateAt : null }
}
