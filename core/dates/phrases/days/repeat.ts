import { monthKeyOfDay, parseDayKey, shiftDay, weekdayColumn } from '../../dayKeys'
import { lastDayOfMonth } from './distances'

/** How something repeats, as people say it. Not every repeat can be stored: see `ruleOfRepeat`. */
export type Repeat = {
  unit: 'day' | 'week' | 'month' | 'year'
  /** 2 for "every other week". */
  interval: number
  /** 0 for Monday to 6 for Sunday. */
  weekdays: readonly number[]
  /** Days of the month. 31 also means the last day of a shorter month. */
  dates: readonly number[]
  /** For "the first Monday of every month": 1 to 4, or -1 for the last Monday. */
  nth: number | null
  /** False if the text says more than this, as in "every day until Friday". */
  isComplete: boolean
}

const MAX_DAYS_BETWEEN = 62

/** The first day on or after `from`. "Every other Friday" begins on the next Friday. */
export function firstRepeatDay(repeat: Repeat, from: string): string {
  for (let days = 0; days < MAX_DAYS_BETWEEN; days += 1) {
    const day = shiftDay(from, days)
    if (isOn(repeat, day)) return day
  }
  return from
}

function isOn({ weekdays, dates, nth }: Repeat, day: string): boolean {
  const date = Number(day.slice(8))
  const lastDate = Number(lastDayOfMonth(monthKeyOfDay(day)).slice(8))
  if (dates.length > 0) return dates.some((one) => Math.min(one, lastDate) === date)
  if (weekdays.length > 0 && !weekdays.includes(weekdayColumn(parseDayKey(day)))) return false
  return nth === null || (nth === -1 ? date > lastDate - 7 : Math.ceil(date / 7) === nth)
}

/** The next time that something repeats after `day`. */
export function nextRepeatDay(repeat: Repeat, day: string): string {
  return firstRepeatDay(repeat, shiftDay(day, 1))
}
