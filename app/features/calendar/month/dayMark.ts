import type { CalendarDay } from '../calendarDays'

/** Stands for what isn't known of a day: it is still read, or couldn't be. */
export type Mark = 'waiting' | 'broken'

export function markOf({ unknown }: CalendarDay): Mark | null {
  if (unknown.failed) return 'broken'
  return unknown.loading ? 'waiting' : null
}

/** What of a day has no room, at its foot. */
export type DayRest = { more: number; mark: Mark | null; top: number }
