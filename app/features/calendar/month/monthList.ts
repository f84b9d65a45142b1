import { dayNumberOf, mondayOf, monthKeyOfDay, shiftDay } from '@fendles/core/dates/dayKeys'
import type { DayRange } from '@fendles/core/dates/dayRange'
import { at } from '@fendles/core/values/at'
import { twoDigits } from '@fendles/core/values/twoDigits'

// The month view is one long list of months. Each has a row for its name and one for each of its weeks;
// a week that two months share is there twice.

const FIRST_YEAR = 1970
export const MONTH_COUNT = 1242

export type WeekDay = { day: string; inMonth: boolean }

/** A week as one of its months shows it. */
export type Week = {
  /** Its place among the weeks of the whole list. */
  row: number
  month: number
  days: readonly WeekDay[]
}

export type RowHeights = { name: number; week: number }

/** A line of the list, which stays where it is on the page however high the rows are. */
export type Spot = {
  /** How many name rows lie above it, with the part of one that it cuts. */
  names: number
  /** The same of weeks. */
  weeks: number
}

/** How many weeks lie above each month; the last number counts all. */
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

/** A month beyond the list counts as its first or last one. */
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

/** The same day of another month, or its last one. */
export function sameDayOfMonth(monthKey: string, dayOfMonth: number): string {
  return `${monthKey}-${twoDigits(Math.min(dayOfMonth, daysInMonth(monthKey)))}`
}

const weeks = new Map<number, Week>()

/** Always the same object for a row, so that nobody draws it anew. */
export function weekAt(row: number): Week {
  const known = weeks.get(row)
  if (known) return known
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

/** The week in which the day's own month shows it. */
export function weekOfDay(day: string): number {
  const month = indexOfMonth(monthKeyOfDay(day))
  const first = mondayOf(`${monthAt(month)}-01`)
  const week = Math.floor((dayNumberOf(day) - dayNumberOf(first)) / 7)
  const last = at(WEEKS_ABOVE, month + 1) - at(WEEKS_ABOVE, month) - 1
  return at(WEEKS_ABOVE, month) + Math.min(last, Math.max(0, week))
}

// What runs on the UI thread has to stand below what it calls.

/** The last month for which something holds that holds for the first ones. */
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

/** How far a spot lies below the top of the list. */
export function yOf({ names, weeks: above }: Spot, { name, week }: RowHeights): number {
  'worklet'
  return names * name + above * week
}

export function spotAt(y: number, heights: RowHeights): Spot {
  'worklet'
  const month = lastMonth((one) => one * heights.name + (WEEKS_ABOVE[one] ?? 0) * heights.week <= y)
  const above = WEEKS_ABOVE[month] ?? 0
  const within = y - (month * heights.name + above * heights.week)
  // Above the list it stays as many points away.
  if (within <= heights.name) return { names: month + within / heights.name, weeks: above }
  const maxWeeks = (WEEKS_ABOVE[month + 1] ?? above) - above
  const part = Math.min(maxWeeks, (within - heights.name) / heights.week)
  return { names: month + 1, weeks: above + part }
}

/** Weeks in a row, by their places. Both are included. */
export type Rows = { first: number; last: number }

/** The weeks between two heights of the list. A name row belongs to the week below it. */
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

/** Where the list stands when one comes to a day: at its month, or lower if the day would be hidden. */
export function openingY(day: string, heights: RowHeights, paneHeight: number): number {
  const row = weekOfDay(day)
  const first = at(WEEKS_ABOVE, monthOfWeek(row))
  const whole = Math.max(1, Math.floor(paneHeight / heights.week))
  const hidden = Math.max(0, row - first - whole + 1)
  return yOf(spotOfWeek(first), heights) + hidden * heights.week
}

/** What the screen shows of a month, and a little more. */
export function weeksOfMonth(monthKey: string): DayRange {
  const from = mondayOf(`${monthKey}-01`)
  return { from, to: shiftDay(from, 8 * 7 - 1) }
}

/** How many months are read together. Scrolling on from one to the next then seldom reads anew. */
const TOGETHER = 2

/** The days to read while a month shows: of its pair of months and those beside it, as whole weeks. */
export function monthsAround(monthKey: string): DayRange {
  const pair = Math.floor(indexOfMonth(monthKey) / TOGETHER)
  const first = Math.max(0, (pair - 1) * TOGETHER)
  const last = Math.min(MONTH_COUNT, (pair + 2) * TOGETHER) - 1
  return {
    from: mondayOf(`${monthAt(first)}-01`),
    to: shiftDay(mondayOf(sameDayOfMonth(monthAt(last), 31)), 6),
  }
}
