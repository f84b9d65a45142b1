import type { AttributeMark } from './attributeMeta'
import type { ThingKind } from './thingKinds'

/** The attribute path that marks a kind as chosen by the person. */
export const KIND_CHANGE_MARK_PATH = 'kind'

const KIND_CHANGES: Partial<Record<ThingKind, readonly ThingKind[]>> = { product: ['task'] }

const KIND_WORDS: Record<ThingKind, string> = {
  person: 'a person',
  place: 'a place',
  org: 'an organisation',
  topic: 'a topic',
  other: 'a thing',
  recipe: 'a recipe',
  movie_tv: 'a film or show',
  book: 'a book',
  product: 'a product',
  article_paper: 'an article',
  podcast: 'a podcast',
  event: 'an event',
  task: 'a task',
  website: 'a website',
}

export type KindChangeRefusal =
  | { code: 'not_found' }
  | { code: 'not_allowed'; from: ThingKind; to: ThingKind }
  | { code: 'kind_moved'; kind: ThingKind }
  | { code: 'has_state'; state: string; to: ThingKind }
  | { code: 'already_a_to_do'; name: string }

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
      const from = KIND_WORDS[refusal.from]
      return `${from.charAt(0).toUpperCase()}${from.slice(1)} cannot become ${KIND_WORDS[refusal.to]}.`
    }
    case 'kind_moved':
      return `It is ${KIND_WORDS[refusal.kind]} now.`
    case 'has_state':
      return `It is marked ${refusal.state}, and ${KIND_WORDS[refusal.to]} cannot be.`
    case 'already_a_to_do':
      return `Its note already has the task “${refusal.name}”.`
  }
}
