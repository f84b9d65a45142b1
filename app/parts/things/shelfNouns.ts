import type { Kind } from '@fendles/design/kinds'

/** The shelves of the library, with the word used after a number: "3 recipes". */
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

export type ThingShelfKind = Exclude<ShelfKind, 'note' | 'task'>
