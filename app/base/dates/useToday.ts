import { useNow } from './useNow'

/** The current time, updated at midnight in `zone`, for texts that depend on the day. */
export function useToday(zone: string): Date {
  return new Date(useNow([], { midnightIn: zone }))
}
