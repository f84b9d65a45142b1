import type { AttributeMark } from './attributeMeta'
import { type ThingKind, thingKinds } from './thingKinds'

/** The attribute path that marks a kind as chosen by the person. */
export const KIND_CHANGE_MARK_PATH = 'kind'

const KIND_CHANGES: Partial<Record<ThingKind, readonly ThingKind[]>> = { product: ['task'] }

export type KindChangeRefusal =
  | { code: 'not_found' }
  | { code: 'not_allowed'; from: ThingKind; to: ThingKind }
  | { code: 'kind_moved'; kind: ThingKind }
  | { code: 'has_state'; state: string; to: ThingKind }
  | { code: 'already_a_task'; name: string }

export function kindChangeAllowed(from: ThingKind, to: ThingKind): boolean {
  return KIND_CHANGES[from]?.includes(to) ?? false
}

export function kindChangeMark(at: Date): AttributeMark {
  return { source: 'user', fetchedAt: at.toISOString() }
}

export function kindChangeRefusalMessage(refusal: KindChangeRefusal): string {
  switch (refusal.code) {
    case 'not_found':
      return 'That thing is no longer in your library.'
    case 'not_allowed': {
      const from = thingKinds[refusal.from].words.one
      return `${from.charAt(0).toUpperCase()}${from.slice(1)} cannot become ${thingKinds[refusal.to].words.one}.`
    }
    case 'kind_moved':
      return `It is ${thingKinds[refusal.kind].words.one} now.`
    case 'has_state':
      return `It is marked ${refusal.state}, and ${thingKinds[refusal.to].words.one} cannot be.`
    case 'already_a_task':
      return `Its note already has the task “${refusal.name}”.`
  }
}
