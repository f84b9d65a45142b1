import { useNow } from './useNow'

/** Updates at midnight in `zone` and when the app returns to the foreground. */
export function useToday(zone: string): Date {
  return new Date(useNow([], { midnightIn: zone }))
}
