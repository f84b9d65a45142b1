import type { StateFilter, ThingKindDefinition } from './kinds/defineThingKind'
import { parseStoredTime } from './parseStoredTime'
import { type ThingKind, thingKinds } from './thingKinds'

const KINDS: Record<ThingKind, ThingKindDefinition> = thingKinds

const STATE_TIME =
  /^\d{4}-\d{2}-\d{2}(?:[T ]\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?(?:Z|[+-]\d{2}:?\d{2})?)?$/

export function isLegalThingState(kind: ThingKind, state: string | null): boolean {
  return state === null || Object.hasOwn(KINDS[kind].removalTextByState, state)
}

/** Drops a state that the kind doesn't have, and a time that isn't valid. */
export function validThingState(
  kind: ThingKind,
  state: string | null | undefined,
  stateAt: string | null | undefined,
): { state: string | null; stateAt: string | null } {
  if (!state || !isLegalThingState(kind, state)) return { state: null, stateAt: null }
  const isTime = !!stateAt && STATE_TIME.test(stateAt) && parseStoredTime(stateAt) !== null
  return { state, stateAt: isTime ? stateAt : null }
}

export function thingStateFilterByKey(kind: ThingKind, key: string): StateFilter | null {
  return KINDS[kind].filters.find((filter) => filter.key === key) ?? null
}

export function matchesThingStateFilter(filter: StateFilter, state: string | null): boolean {
  return filter.match.includes(state)
}

/** States whose things are only visible while no filter chip is selected. */
export function chipUnreachableStates(kind: ThingKind): string[] {
  const { removalTextByState, filters } = KINDS[kind]
  return Object.keys(removalTextByState).filter(
    (state) => !filters.some((filter) => matchesThingStateFilter(filter, state)),
  )
}
