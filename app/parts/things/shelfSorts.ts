import { browserSorts } from '../fendles/browserSort'

/** How the shelves of the library are sorted, in the order in which it is offered. */
export const shelfSorts = {
  'most-notes': 'Largest first',
  'fewest-notes': 'Smallest first',
  az: browserSorts.az,
  za: browserSorts.za,
} as const

export type ShelfSort = keyof typeof shelfSorts
