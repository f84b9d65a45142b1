import { browserSorts } from '../fendles/browserSort'

export const shelfSorts = {
  'most-notes': 'Largest first',
  'fewest-notes': 'Smallest first',
  az: browserSorts.az,
  za: browserSorts.za,
} as const

export type ShelfSort = keyof typeof shelfSorts
