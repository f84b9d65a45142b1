import type { ThingKind } from '@fendles/core/things/thingKinds'
import type { NamedThing } from '@fendles/core/wire/namedThings'
import { count } from '@fendles/core/wording/count'

/** In display order. */
export const NOTE_CARD_ORDER = [
  'source',
  'recording',
  'tasks',
  'video',
  'article',
  'podcast_episode',
  'course',
  'book',
  'film_show',
  'recipe',
  'place',
  'event',
  'product',
  'app',
  'other',
  'mentioned',
  'related',
] as const

export type NoteCardKind = (typeof NOTE_CARD_ORDER)[number]

/** The cards of things that the note names or that are linked to it. */
export type ThingCardKind = Exclude<NoteCardKind, 'source' | 'recording' | 'tasks' | 'related'>

export const namedThingCards: Record<NonNullable<NamedThing['kind']>, ThingCardKind> = {
  video: 'video',
  article: 'article',
  paper: 'article',
  podcast_episode: 'podcast_episode',
  course: 'course',
  book: 'book',
  film_show: 'film_show',
  recipe: 'recipe',
  place: 'place',
  event: 'event',
  product: 'product',
  app: 'app',
  website: 'other',
  other: 'other',
}

export const savedThingCards: Record<ThingKind, ThingCardKind | 'tasks'> = {
  book: 'book',
  movie_tv: 'film_show',
  place: 'place',
  recipe: 'recipe',
  product: 'product',
  article_paper: 'article',
  podcast: 'podcast_episode',
  event: 'event',
  task: 'tasks',
  person: 'mentioned',
  org: 'mentioned',
  topic: 'mentioned',
  website: 'other',
  other: 'other',
}

export function cardTabWording(kind: Exclude<NoteCardKind, 'source' | 'other'>, rows: number) {
  switch (kind) {
    case 'recording':
      return rows === 1 ? 'Recording' : `${rows} recordings`
    case 'film_show':
      return `${rows} ${rows === 1 ? 'film or show' : 'films and shows'}`
    case 'mentioned':
    case 'related':
      return `${rows} ${kind}`
    case 'podcast_episode':
      return count(rows, 'episode')
    case 'tasks':
      return count(rows, 'task')
    default:
      return count(rows, kind)
  }
}
