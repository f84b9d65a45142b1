import { mondayOf, shiftDay } from '@fendles/core/dates/dayKeys'

const WEEKS = 6
const DAYS = 7

/** Always six weeks, so that the calendar's height doesn't change. */
export function monthWeeks(monthKey: string): string[][] {
  const first = mondayOf(`${monthKey}-01`)
  return Array.from({ length: WEEKS }, (_, week) =>
    Array.from({ length: DAYS }, (_, day) => shiftDay(first, week * DAYS + day)),
  )
}
