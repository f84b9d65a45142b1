import { recordOf } from '../values/recordOf'
import { startWithCapital } from '../values/startWithCapital'
import type { AttributeMark } from './attributeMeta'
import { identityKeyOf, uniqueIdentityKey } from './identityKeys'
import { type ThingKind, thingKinds } from './thingKinds'
import { isLegalThingState } from './thingStates'

const KIND_CHANGE_MARK_PATH = 'kind'

/** The person can turn a product that a note mentions into a task. No other kind can be changed. */
const KIND_CHANGES: Partial<Record<ThingKind, readonly ThingKind[]>> = { product: ['task'] }

export type KindChangeRefusal =
  | { code: 'not_found' }
  | { code: 'not_allowed'; from: ThingKind; to: ThingKind }
  | { code: 'kind_moved'; kind: ThingKind }
  | { code: 'has_state'; state: string; to: ThingKind }
  | { code: 'already_a_task'; name: string }

type KindChange = { from: ThingKind; to: ThingKind }

/** Null if the change is allowed. The code that saves the change checks for `already_a_task`. */
export function kindChangeRefusal(
  { from, to }: KindChange,
  { kind, state }: { kind: ThingKind; state: string | null },
): KindChangeRefusal | null {
  if (!KIND_CHANGES[from]?.includes(to)) return { code: 'not_allowed', from, to }
  if (kind !== from) return { code: 'kind_moved', kind }
  if (state !== null && !isLegalThingState(to, state)) return { code: 'has_state', state, to }
  return null
}

/** Whether this takes back an earlier change of the thing's kind. */
export function isKindUndo(
  { from, to }: KindChange,
  { kind, attribute_meta }: { kind: ThingKind; attribute_meta: object },
): boolean {
  const isReverse = KIND_CHANGES[to]?.includes(from) === true
  return isReverse && kind === from && KIND_CHANGE_MARK_PATH in attribute_meta
}

type ChangedThing = { name: string; attributes: object; attribute_meta: object }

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

/** The columns to change when the person undoes a change of the kind. The thing loses its state as a task. */
export function asKindBefore(kind: ThingKind, { name, attributes, attribute_meta }: ChangedThing) {
  const { [KIND_CHANGE_MARK_PATH]: _, ...marks } = recordOf(attribute_meta)
  return {
    kind,
    normalized_name: identityKeyOf(kind, name, attributes),
    state: null,
    state_at: null,
    attribute_meta: marks,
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
