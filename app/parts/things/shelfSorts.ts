import { fendleSorts } from '../fendles/fendleSorts'

export const shelfSorts = {
  'most-notes': 'Largest first',
  'fewest-notes': 'Smallest first',
  az: fendleSorts.az,
  za: fendleSorts.za,
} as const

export type ShelfSort = keyof typeof shelfSorts
