import type { Kind } from '@fendles/design/kinds'

/**
 * The kinds by which one looks through the library, each a shelf, in their order. A single one is
 * called so beside a number.
 */
export const shelfNouns = {
  note: 'note',
  recipe: 'recipe',
  article_paper: 'article',
  place: 'place',
  book: 'book',
  movie_tv: 'movie',
  product: 'product',
  website: 'website',
  event: 'event',
  podcast: 'podcast',
  file: 'file',
  task: 'open task',
} as const satisfies Record<Exclude<Kind, 'person' | 'link'>, string>

export type ShelfKind = keyof typeof shelfNouns

export const shelfKinds = Object.keys(shelfNouns) as ShelfKind[]

/** Those that hold what was saved besides notes and tasks. */
export type ThingShelfKind = Exclude<ShelfKind, 'note' | 'task'>
