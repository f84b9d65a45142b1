import { DAY_MS } from '../../dates/zones'
import { groupBy } from '../../values/groupBy'
import { dayOfWall, weekdayOf } from './dayNumbers'
import { type RepeatRule, WEEKDAYS } from './repeatRule'
import { allowsValue, countsDaysOrLonger, periodsOf, ruleDays } from './ruleDays'

/** Limits the work for one call, because rules can come from other people's calendars. */
const MAX_STEPS = 100_000

const HOUR_MS = 3_600_000
const MINUTE_MS = 60_000

/**
 * The local times from `from` to `to`, both included, that match a rule in a series beginning at `start`. Null if
 * there are too many to try. Jumps straight to the range, so an old series costs no more than a new one. Ignores
 * COUNT and UNTIL, which the caller applies.
 */
export function occurrencesOfRule(
  statedRule: RepeatRule,
  start: number,
  from: number,
  to: number,
): number[] | null {
  const rule = withPartsOfStart(statedRule, start)
  const earliest = Math.max(from, start)
  const days = ruleDays(
    rule,
    { startDay: dayOfWall(start), ...daysToTry(rule, earliest, to) },
    MAX_STEPS,
  )
  if (!days || days.length * periodsPerDay(rule) > MAX_STEPS) return null
  const periodStarts = days.flatMap((day) => periodStartsOn(rule, day, start))
  const offsets = clockOffsets(rule)
  if (periodStarts.length * offsets.length > MAX_STEPS) return null
  const walls = periodStarts.flatMap((periodStart) => offsets.map((offset) => periodStart + offset))
  const chosen = rule.bySetPos.length > 0 ? atPositions(rule, walls) : walls
  return chosen.filter((wall) => wall >= earliest && wall <= to)
}

function withPartsOfStart(rule: RepeatRule, start: number): RepeatRule {
  const { freq, byDay, byMonthDay, byYearDay, byWeekNo, byMonth, byHour, byMinute, bySecond } = rule
  const date = new Date(start)
  const complete = { ...rule }
  if (byDay.length + byMonthDay.length + byYearDay.length === 0) {
    const weekday = WEEKDAYS[weekdayOf(dayOfWall(start))] ?? 'MO'
    const isByWeek = freq === 'WEEKLY' || byWeekNo.length > 0
    if (isByWeek) complete.byDay = [{ weekday, nth: null }]
    else if (freq === 'MONTHLY' || freq === 'YEARLY') complete.byMonthDay = [date.getUTCDate()]
    if (freq === 'YEARLY' && !isByWeek && byMonth.length === 0) {
      complete.byMonth = [date.getUTCMonth() + 1]
    }
  }
  if (countsDaysOrLonger(rule) && byHour.length === 0) complete.byHour = [date.getUTCHours()]
  if ((countsDaysOrLonger(rule) || freq === 'HOURLY') && byMinute.length === 0) {
    complete.byMinute = [date.getUTCMinutes()]
  }
  if (freq !== 'SECONDLY' && bySecond.length === 0) complete.bySecond = [date.getUTCSeconds()]
  return complete
}

/**
 * The days to search for matches. With BYSETPOS, these are whole periods of the rule, because "the
 * last match of each month" can only be found in a whole month.
 */
function daysToTry(rule: RepeatRule, from: number, to: number) {
  const fromDay = dayOfWall(from)
  const toDay = dayOfWall(to)
  if (rule.bySetPos.length === 0) return { fromDay, toDay }
  const { periodOf, firstDayOf } = periodsOf(rule)
  return { fromDay: firstDayOf(periodOf(fromDay)), toDay: firstDayOf(periodOf(toDay) + 1) - 1 }
}

function periodLength({ freq }: RepeatRule): number {
  if (freq === 'HOURLY') return HOUR_MS
  if (freq === 'MINUTELY') return MINUTE_MS
  return freq === 'SECONDLY' ? 1000 : DAY_MS
}

function periodsPerDay(rule: RepeatRule): number {
  return countsDaysOrLonger(rule) ? 1 : DAY_MS / (periodLength(rule) * rule.interval)
}

/**
 * The times that match the rule, in milliseconds after midnight. For hourly and shorter rules,
 * after the start of each hour, minute or second.
 */
function clockOffsets(rule: RepeatRule): number[] {
  const { freq, byHour, byMinute, bySecond } = rule
  const hours = countsDaysOrLonger(rule) ? byHour : [0]
  const minutes = countsDaysOrLonger(rule) || freq === 'HOURLY' ? byMinute : [0]
  const seconds = freq === 'SECONDLY' ? [0] : bySecond
  return hours.flatMap((hour) =>
    minutes.flatMap((minute) =>
      seconds.map((second) => hour * HOUR_MS + minute * MINUTE_MS + second * 1000),
    ),
  )
}

/** The starts of the matching hours, minutes or seconds in a day. For daily and longer rules, only midnight. */
function periodStartsOn(rule: RepeatRule, day: number, start: number): number[] {
  const midnight = day * DAY_MS
  if (countsDaysOrLonger(rule)) return [midnight]
  const length = periodLength(rule)
  const firstPeriodStart = Math.floor(start / length) * length
  const step = length * rule.interval
  const periodStarts: number[] = []
  let periodStart = firstPeriodStart + Math.ceil((midnight - firstPeriodStart) / step) * step
  for (; periodStart < midnight + DAY_MS; periodStart += step) {
    const date = new Date(periodStart)
    const isMatch =
      allowsValue(rule.byHour, date.getUTCHours()) &&
      (rule.freq === 'HOURLY' || allowsValue(rule.byMinute, date.getUTCMinutes())) &&
      (rule.freq !== 'SECONDLY' || allowsValue(rule.bySecond, date.getUTCSeconds()))
    if (isMatch) periodStarts.push(periodStart)
  }
  return periodStarts
}

function atPositions(rule: RepeatRule, walls: readonly number[]): number[] {
  const { periodOf } = periodsOf(rule)
  const length = periodLength(rule)
  const periods = groupBy(walls, (wall) =>
    countsDaysOrLonger(rule) ? periodOf(dayOfWall(wall)) : Math.floor(wall / length),
  )
  return [...periods.values()].flatMap((inPeriod) =>
    inPeriod.filter(
      (_wall, index) =>
        rule.bySetPos.includes(index + 1) || rule.bySetPos.includes(index - inPeriod.length),
    ),
  )
}
