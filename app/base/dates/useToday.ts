import { useNow } from './useNow'

/** Updates at midnight in `zone`. */
export function useToday(zone: string): Date {
  return new Date(useNow([], { midnightIn: zone }))
}
