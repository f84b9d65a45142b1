import type { CalendarDay } from '../calendarDays'

/** Marks a day whose data is still loading or couldn't be read. */
export type Mark = 'waiting' | 'broken'

export function markOf({ unknown }: CalendarDay): Mark | null {
  if (unknown.failed) return 'broken'
  return unknown.loading ? 'waiting' : null
}

/** What is shown at the bottom of a day for everything that doesn't fit. */
export type DayRest = { more: number; mark: Mark | null; top: number }
