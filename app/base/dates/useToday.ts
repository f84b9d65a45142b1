import { useNow } from './useNow'

/** The time for words that change with the day: drawn again when it is midnight in `zone`. */
export function useToday(zone: string): Date {
  return new Date(useNow([], { midnightIn: zone }))
}
