import { dayNumberOf, shiftDay } from '@fendles/core/dates/dayKeys'
import { MONTH_COUNT, monthAt, sameDayOfMonth } from '../month/monthList'

// The timeline has one row for each day that the month view has.

const FIRST_DAY = `${monthAt(0)}-01`

const LAST_ROW = rowsFrom(FIRST_DAY, sameDayOfMonth(monthAt(MONTH_COUNT - 1), 31))

export const DAY_COUNT = LAST_ROW + 1

export function dayAt(row: number): string {
  return shiftDay(FIRST_DAY, row)
}

/** For a day before or after the timeline, returns the first or last row. */
export function rowOfDay(day: string): number {
  return Math.min(LAST_ROW, Math.max(0, rowsFrom(FIRST_DAY, day)))
}

function rowsFrom(first: string, day: string): number {
  return dayNumberOf(day) - dayNumberOf(first)
}
