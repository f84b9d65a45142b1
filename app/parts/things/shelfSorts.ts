import { browserSorts } from '../fendles/browserSort'

/** The orders in which shelves can be sorted, in display order. */
export const shelfSorts = {
  'most-notes': 'Largest first',
  'fewest-notes': 'Smallest first',
  az: browserSorts.az,
  za: browserSorts.za,
} as const

export type ShelfSort = keyof typeof shelfSorts
