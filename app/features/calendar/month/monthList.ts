import { dayNumberOf, mondayOf, monthKeyOfDay, shiftDay } from '@fendles/core/dates/dayKeys'
import type { DayRange } from '@fendles/core/dates/dayRange'
import { at } from '@fendles/core/values/at'
import { twoDigits } from '@fendles/core/values/twoDigits'

// The month view is one long list. Each month has a row for its name and one for each of its weeks. A week that two
// months share is listed twice.

const FIRST_YEAR = 1970
/** The list ends in June 2073. */
export const MONTH_COUNT = 1242

export type WeekDay = { day: string; inMonth: boolean }

/** A week as shown in one of its months. */
export type Week = {
  /** Its index among all weeks of the list. */
  row: number
  month: number
  days: readonly WeekDay[]
}

export type RowHeights = { name: number; week: number }

/** A position in the list that doesn't depend on the height of the rows. */
export type Spot = {
  /** The number of rows with month names above the position, with a fraction if the position is within such a row. */
  names: number
  /** The same for weeks. */
  weeks: number
}

/** The number of weeks above each month. The last entry is the total. */
const WEEKS_ABOVE: readonly number[] = (() => {
  const above = [0]
  for (let month = 0; month < MONTH_COUNT; month++) {
    above.push(at(above, month) + weekCount(monthAt(month)))
  }
  return above
})()

export const WEEK_COUNT = at(WEEKS_ABOVE, MONTH_COUNT)

export function monthAt(index: number): string {
  const year = FIRST_YEAR + Math.floor(index / 12)
  return `${year}-${twoDigits((index % 12) + 1)}`
}

/** Months outside the list count as its first or last one. */
function indexOfMonth(monthKey: string): number {
  const index = (Number(monthKey.slice(0, 4)) - FIRST_YEAR) * 12 + Number(monthKey.slice(5, 7)) - 1
  return Math.min(MONTH_COUNT - 1, Math.max(0, index))
}

function weekCount(monthKey: string): number {
  const first = `${monthKey}-01`
  const leading = dayNumberOf(first) - dayNumberOf(mondayOf(first))
  return Math.ceil((leading + daysInMonth(monthKey)) / 7)
}

export function daysInMonth(monthKey: string): number {
  return new Date(
    Date.UTC(Number(monthKey.slice(0, 4)), Number(monthKey.slice(5, 7)), 0),
  ).getUTCDate()
}

/** If the month is too short to have this day, returns its last day. */
export function sameDayOfMonth(monthKey: string, dayOfMonth: number): string {
  return `${monthKey}-${twoDigits(Math.min(dayOfMonth, daysInMonth(monthKey)))}`
}

const weeks = new Map<number, Week>()

/** Returns the same object each time, so that memoized rows aren't redrawn. */
export function weekAt(row: number): Week {
  const cached = weeks.get(row)
  if (cached) return cached
  const month = monthOfWeek(row)
  const monthKey = monthAt(month)
  const monday = shiftDay(mondayOf(`${monthKey}-01`), 7 * (row - at(WEEKS_ABOVE, month)))
  const days = Array.from({ length: 7 }, (_, column) => {
    const day = shiftDay(monday, column)
    return { day, inMonth: monthKeyOfDay(day) === monthKey }
  })
  const week = { row, month, days }
  weeks.set(row, week)
  return week
}

/** If two months share the week, returns the row in the day's own month. */
export function weekOfDay(day: string): number {
  const month = indexOfMonth(monthKeyOfDay(day))
  const first = mondayOf(`${monthAt(month)}-01`)
  const week = Math.floor((dayNumberOf(day) - dayNumberOf(first)) / 7)
  const last = at(WEEKS_ABOVE, month + 1) - at(WEEKS_ABOVE, month) - 1
  return at(WEEKS_ABOVE, month) + Math.min(last, Math.max(0, week))
}

// Worklets must be declared below the functions that they call.

/**
 * Binary search for the last month for which `holds` is true. `holds` must be true for all months before that one too.
 */
function lastMonth(holds: (month: number) => boolean): number {
  'worklet'
  let low = 0
  let high = MONTH_COUNT - 1
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (holds(middle)) low = middle
    else high = middle - 1
  }
  return low
}

export function monthOfWeek(row: number): number {
  'worklet'
  return lastMonth((month) => (WEEKS_ABOVE[month] ?? 0) <= row)
}

export function spotOfMonth(month: number): Spot {
  return { names: month, weeks: at(WEEKS_ABOVE, month) }
}

export function spotOfWeek(row: number): Spot {
  return { names: monthOfWeek(row) + 1, weeks: row }
}

export const END_OF_LIST: Spot = { names: MONTH_COUNT, weeks: WEEK_COUNT }

export function yOf({ names, weeks: above }: Spot, { name, week }: RowHeights): number {
  'worklet'
  return names * name + above * week
}

export function spotAt(y: number, heights: RowHeights): Spot {
  'worklet'
  const month = lastMonth((one) => one * heights.name + (WEEKS_ABOVE[one] ?? 0) * heights.week <= y)
  const above = WEEKS_ABOVE[month] ?? 0
  const within = y - (month * heights.name + above * heights.week)
  // If `y` is above the top of the list, `names` is negative, so that `yOf` returns the same `y` again.
  if (within <= heights.name) return { names: month + within / heights.name, weeks: above }
  const maxWeeks = (WEEKS_ABOVE[month + 1] ?? above) - above
  const part = Math.min(maxWeeks, (within - heights.name) / heights.week)
  return { names: month + 1, weeks: above + part }
}

/** Consecutive weeks of the list. Both indexes are included. */
export type Rows = { first: number; last: number }

/** The weeks between two scroll positions. A month's name counts as part of its first week. */
export function rowsBetween(top: number, bottom: number, heights: RowHeights): Rows {
  'worklet'
  return {
    first: Math.max(0, Math.floor(spotAt(top, heights).weeks)),
    last: Math.min(WEEK_COUNT - 1, Math.floor(spotAt(bottom, heights).weeks)),
  }
}

export function widened({ first, last }: Rows, by: number): Rows {
  'worklet'
  return { first: Math.max(0, first - by), last: Math.min(WEEK_COUNT - 1, last + by) }
}

export function covers(outer: Rows, inner: Rows): boolean {
  return outer.first <= inner.first && outer.last >= inner.last
}

export function overlap(one: Rows, other: Rows): boolean {
  return one.first <= other.last && other.first <= one.last
}

export function union(one: Rows, other: Rows): Rows {
  return { first: Math.min(one.first, other.first), last: Math.max(one.last, other.last) }
}

/** The scroll position for opening a day: its month's first week, or further down if the day wouldn't be visible. */
export function openingY(day: string, heights: RowHeights, paneHeight: number): number {
  const row = weekOfDay(day)
  const first = at(WEEKS_ABOVE, monthOfWeek(row))
  const visibleWeeks = Math.max(1, Math.floor(paneHeight / heights.week))
  const hiddenWeeks = Math.max(0, row - first - visibleWeeks + 1)
  return yOf(spotOfWeek(first), heights) + hiddenWeeks * heights.week
}

/** The weeks that are visible when the month is opened, and a little more. */
export function weeksOfMonth(monthKey: string): DayRange {
  const from = mondayOf(`${monthKey}-01`)
  return { from, to: shiftDay(from, 8 * 7 - 1) }
}

/** Months are read in groups of this size, so that scrolling to the next month doesn't always read again. */
const MONTHS_PER_GROUP = 2

/** The days to read while a month is visible: its group of months and the groups before and after, in whole weeks. */
export function monthsAround(monthKey: string): DayRange {
  const group = Math.floor(indexOfMonth(monthKey) / MONTHS_PER_GROUP)
  const first = Math.max(0, (group - 1) * MONTHS_PER_GROUP)
  const last = Math.min(MONTH_COUNT, (group + 2) * MONTHS_PER_GROUP) - 1
  return {
    from: mondayOf(`${monthAt(first)}-01`),
    to: shiftDay(mondayOf(sameDayOfMonth(monthAt(last), 31)), 6),
  }
}
