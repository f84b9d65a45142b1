import { browserSorts } from '../fendles/browserSort'

/** The sort orders for categories, in display order. */
export const shelfSorts = {
  'most-notes': 'Largest first',
  'fewest-notes': 'Smallest first',
  az: browserSorts.az,
  za: browserSorts.za,
} as const

export type ShelfSort = keyof typeof shelfSorts
