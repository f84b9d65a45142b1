import { DAY_MS } from '../../dates/zones'
import { remainder } from '../../values/remainder'
import { dayNumber, weekdayOf } from './dayNumbers'
import { type RepeatRule, WEEKDAYS } from './repeatRule'

type DayRange = { startDay: number; fromDay: number; toDay: number }

/**
 * The days from `fromDay` to `toDay` that match the rule, or null after `maxSteps` steps. The rule
 * must name its days: "weekly on Monday", not just "weekly".
 */
export function ruleDays(
  rule: RepeatRule,
  { startDay, fromDay, toDay }: DayRange,
  maxSteps: number,
): number[] | null {
  const { periodOf, firstDayOf } = periodsOf(rule)
  const startPeriod = periodOf(startDay)
  const days: number[] = []
  let day = fromDay
  for (let step = 0; day <= toDay; step += 1) {
    if (step === maxSteps) return null
    const period = periodOf(day)
    const periodsToWait = remainder(
      startPeriod - period,
      countsDaysOrLonger(rule) ? rule.interval : 1,
    )
    if (periodsToWait > 0) {
      day = firstDayOf(period + periodsToWait)
    } else if (isMonthOfRule(rule, day)) {
      if (isDayOfRule(rule, day)) days.push(day)
      day += 1
    } else {
      day = firstOfNextMonth(new Date(day * DAY_MS))
    }
  }
  return days
}

export function countsDaysOrLonger({ freq }: RepeatRule): boolean {
  return freq !== 'HOURLY' && freq !== 'MINUTELY' && freq !== 'SECONDLY'
}

/** Converts between days and the numbers of the periods (years, months, weeks or days) that the rule counts. */
export function periodsOf(rule: RepeatRule): {
  periodOf: (day: number) => number
  firstDayOf: (period: number) => number
} {
  if (rule.freq === 'YEARLY') {
    return {
      periodOf: (day) => new Date(day * DAY_MS).getUTCFullYear(),
      firstDayOf: (year) => dayNumber(year, 0, 1),
    }
  }
  if (rule.freq === 'MONTHLY') {
    return {
      periodOf: (day) => {
        const date = new Date(day * DAY_MS)
        return date.getUTCFullYear() * 12 + date.getUTCMonth()
      },
      firstDayOf: (month) => dayNumber(0, month, 1),
    }
  }
  if (rule.freq === 'WEEKLY') {
    // Day 0 was a Thursday.
    const shift = 3 - weekStartOf(rule)
    return {
      periodOf: (day) => Math.floor((day + shift) / 7),
      firstDayOf: (week) => week * 7 - shift,
    }
  }
  return { periodOf: (day) => day, firstDayOf: (day) => day }
}

export function allowsValue(list: readonly number[], value: number): boolean {
  return list.length === 0 || list.includes(value)
}

function isMonthOfRule({ byMonth }: RepeatRule, day: number): boolean {
  return byMonth.length === 0 || byMonth.includes(new Date(day * DAY_MS).getUTCMonth() + 1)
}

function isDayOfRule(rule: RepeatRule, day: number): boolean {
  const { byDay, byMonthDay, byYearDay, byWeekNo } = rule
  return (
    (byDay.length === 0 || byDay.some((item) => isWeekdayOfRule(rule, item, day))) &&
    (byMonthDay.length === 0 || hasPosition(byMonthDay, positionInMonth(day))) &&
    (byYearDay.length === 0 || hasPosition(byYearDay, positionInYear(day))) &&
    (byWeekNo.length === 0 || hasPosition(byWeekNo, positionOfWeek(day, weekStartOf(rule))))
  )
}

function isWeekdayOfRule(
  { freq, byMonth }: RepeatRule,
  { weekday, nth }: RepeatRule['byDay'][number],
  day: number,
): boolean {
  if (WEEKDAYS[weekdayOf(day)] !== weekday) return false
  if (nth === null) return true
  const countsInMonth = freq === 'MONTHLY' || byMonth.length > 0
  const { position, length } = countsInMonth ? positionInMonth(day) : positionInYear(day)
  return nth > 0 ? Math.ceil(position / 7) === nth : Math.ceil((length - position + 1) / 7) === -nth
}

/** For the 3rd day of a month with 30 days: `{ position: 3, length: 30 }`. */
type Position = { position: number; length: number }

/** Negative positions count from the end. */
function hasPosition(positions: readonly number[], { position, length }: Position): boolean {
  return positions.includes(position) || positions.includes(position - length - 1)
}

function positionInMonth(day: number): Position {
  const date = new Date(day * DAY_MS)
  const position = date.getUTCDate()
  return { position, length: firstOfNextMonth(date) - day + position - 1 }
}

function positionInYear(day: number): Position {
  const year = new Date(day * DAY_MS).getUTCFullYear()
  const first = dayNumber(year, 0, 1)
  return { position: day - first + 1, length: dayNumber(year + 1, 0, 1) - first }
}

function firstOfNextMonth(date: Date): number {
  return dayNumber(date.getUTCFullYear(), date.getUTCMonth() + 1, 1)
}

/** A week belongs to the year that contains at least four of its days. */
function positionOfWeek(day: number, weekStart: number): Position {
  const firstDay = startOfWeek(day, weekStart)
  const year = new Date((firstDay + 3) * DAY_MS).getUTCFullYear()
  const first = startOfWeek(dayNumber(year, 0, 4), weekStart)
  const next = startOfWeek(dayNumber(year + 1, 0, 4), weekStart)
  return { position: (firstDay - first) / 7 + 1, length: (next - first) / 7 }
}

function startOfWeek(day: number, weekStart: number): number {
  return day - remainder(weekdayOf(day) - weekStart, 7)
}

function weekStartOf({ weekStart }: RepeatRule): number {
  return weekStart === null ? 0 : WEEKDAYS.indexOf(weekStart)
}
