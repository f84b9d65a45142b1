import { dayNumberOf, shiftDay } from '@fendles/core/dates/dayKeys'
import { isDayKey } from '@fendles/core/dates/zones'

const FIRST_DAY = '1970-01-01'
const LAST_DAY = '2200-12-31'

/** So many days lie ready on each side of the one that the pages began with. */
const REACH = 200

/** The day that an address names; today where it names none that the calendar has. */
export function dayOfAddress(text: string | undefined, todayKey: string): string {
  return isDayKey(text) && FIRST_DAY <= text && text <= LAST_DAY ? text : todayKey
}

/** Days side by side, each on a page of its own. */
type DayStrip = { firstDay: string; count: number }

export function stripAround(day: string): DayStrip {
  const number = dayNumberOf(day)
  const first = Math.max(dayNumberOf(FIRST_DAY), number - REACH)
  const last = Math.min(dayNumberOf(LAST_DAY), number + REACH)
  return { firstDay: shiftDay(day, first - number), count: last - first + 1 }
}

export function pageOfDay({ firstDay }: DayStrip, day: string): number {
  return dayNumberOf(day) - dayNumberOf(firstDay)
}

export function dayAt({ firstDay }: DayStrip, page: number): string {
  return shiftDay(firstDay, page)
}

/** The day in view with its neighbours, for which there is no room at the ends of the calendar. */
export function pagesAround({ count }: DayStrip, page: number): number[] {
  return [page - 1, page, page + 1].filter((one) => one >= 0 && one < count)
}

/** Whether the strip ends there while the calendar goes on. */
export function isAtStripEnd(strip: DayStrip, page: number): boolean {
  const day = dayAt(strip, page)
  const isEnd = page <= 0 || page >= strip.count - 1
  return isEnd && day !== FIRST_DAY && day !== LAST_DAY
}
