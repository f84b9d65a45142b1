import { mondayOf, shiftDay } from '@fendles/core/dates/dayKeys'

const WEEKS = 6
const DAYS = 7

/**
 * The weeks that a calendar shows of a month. There are always six, so that it keeps its height from
 * month to month.
 */
export function monthWeeks(monthKey: string): string[][] {
  const first = mondayOf(`${monthKey}-01`)
  return Array.from({ length: WEEKS }, (_, week) =>
    Array.from({ length: DAYS }, (_, day) => shiftDay(first, week * DAYS + day)),
  )
}
