import { dayNumberOf, isDayKey, shiftDay } from '@fendles/core/dates/dayKeys'

const FIRST_DAY = '1970-01-01'
const LAST_DAY = '2200-12-31'

const PAGES_PER_SIDE = 200

export function dayOfAddress(text: string | undefined, todayKey: string): string {
  return isDayKey(text) && FIRST_DAY <= text && text <= LAST_DAY ? text : todayKey
}

/** Consecutive days, each with its own page. */
type DayStrip = { firstDay: string; count: number }

export function stripAround(day: string): DayStrip {
  const number = dayNumberOf(day)
  const first = Math.max(dayNumberOf(FIRST_DAY), number - PAGES_PER_SIDE)
  const last = Math.min(dayNumberOf(LAST_DAY), number + PAGES_PER_SIDE)
  return { firstDay: shiftDay(day, first - number), count: last - first + 1 }
}

export function pageOfDay({ firstDay }: DayStrip, day: string): number {
  return dayNumberOf(day) - dayNumberOf(firstDay)
}

export function dayAt({ firstDay }: DayStrip, page: number): string {
  return shiftDay(firstDay, page)
}

export function pagesAround({ count }: DayStrip, page: number): number[] {
  return [page - 1, page, page + 1].filter((one) => one >= 0 && one < count)
}

/** Whether `page` is the first or last of the strip, but not of the whole calendar. */
export function isAtStripEnd(strip: DayStrip, page: number): boolean {
  const day = dayAt(strip, page)
  const isEnd = page <= 0 || page >= strip.count - 1
  return isEnd && day !== FIRST_DAY && day !== LAST_DAY
}
