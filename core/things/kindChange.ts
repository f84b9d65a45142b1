import { startWithCapital } from '../values/startWithCapital'
import type { AttributeMark } from './attributeMeta'
import { uniqueIdentityKey } from './identityKeys'
import { type ThingKind, thingKinds } from './thingKinds'
import { isLegalThingState } from './thingStates'

const KIND_CHANGE_MARK_PATH = 'kind'

const KIND_CHANGES: Partial<Record<ThingKind, readonly ThingKind[]>> = { product: ['task'] }

export type KindChangeRefusal =
  | { code: 'not_found' }
  | { code: 'not_allowed'; from: ThingKind; to: ThingKind }
  | { code: 'kind_moved'; kind: ThingKind }
  | { code: 'has_state'; state: string; to: ThingKind }
  | { code: 'already_a_task'; name: string }

/** Null if the change is allowed. The code that saves the change checks for `already_a_task`. */
export function kindChangeRefusal(
  { from, to }: { from: ThingKind; to: ThingKind },
  { kind, state }: { kind: ThingKind; state: string | null },
): KindChangeRefusal | null {
  if (!KIND_CHANGES[from]?.includes(to)) return { code: 'not_allowed', from, to }
  if (kind !== from) return { code: 'kind_moved', kind }
  if (state !== null && !isLegalThingState(to, state)) return { code: 'has_state', state, to }
  return null
}

/** The columns to change when a thing becomes this kind. */
export function asKind(
  kind: ThingKind,
  thing: { state: string | null; attribute_meta: object },
  at: Date,
) {
  const mark: AttributeMark = { source: 'user', fetchedAt: at.toISOString() }
  return {
    kind,
    normalized_name: uniqueIdentityKey(),
    state: thing.state ?? (kind === 'task' ? 'open' : null),
    attribute_meta: { ...thing.attribute_meta, [KIND_CHANGE_MARK_PATH]: mark },
  }
}

export function kindChangeRefusalMessage(refusal: KindChangeRefusal): string {
  switch (refusal.code) {
    case 'not_found':
      return 'That thing is no longer in your library.'
    case 'not_allowed': {
      const from = thingKinds[refusal.from].wording.one
      return `${startWithCapital(from)} cannot become ${thingKinds[refusal.to].wording.one}.`
    }
    case 'kind_moved':
      return `It is ${thingKinds[refusal.kind].wording.one} now.`
    case 'has_state':
      return `It is marked ${refusal.state}, and ${thingKinds[refusal.to].wording.one} cannot be.`
    case 'already_a_task':
      return `Its note already has the task “${refusal.name}”.`
  }
}
