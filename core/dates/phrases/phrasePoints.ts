import { shiftDay } from '../dayKeys'
import {
  type DayMinute,
  dayMinute,
  dayMinuteAt,
  instantOfDayMinute,
  MINUTES_PER_DAY,
} from '../dayMinutes'
import type { NamedDays } from './days/dayReading'
import { nextRepeatDay } from './days/repeat'
import type { ClockPhrase } from './times/clockTime'
import {
  type Minutes,
  mayBeEarly,
  minutesOf,
  type PartOfDay,
  USUAL_START,
} from './times/usualHours'

/**
 * A day, with the minute of the day if the phrase has a time. Both are as written, so if the text names a time zone,
 * they are in that one.
 */
export type Point = { day: string; minute: number | null; zone?: string }

/** `to` is the last day of a range, or the minute at which the range ends. */
export type Points = { from: Point; to: Point | null }

type ClockContext = {
  now: DayMinute
  /** If a word hints at the time of day, the earliest minute it allows: noon for "dinner at 8". */
  earliest: number | null
  /** "Party at 11" */
  mayBeBeforeNoon: boolean
  isNight: boolean
  isNightJourney: boolean
}

// For today, a time without am or pm is at 7 in the morning or later, unless other words give a hint.
const MIN_MINUTE_TODAY = 7 * 60
// From then on, a later time may also be tomorrow morning.
const LATE_EVENING = 20 * 60
// "Friday night at 2am" is on Saturday. Times before 5am belong to the night of the day before.
const NIGHT_END = 300
const NOON = 720

/** On a Wednesday afternoon, "Wednesday morning" is next week. */
export function pointsOfDays(days: NamedDays, part: PartOfDay | undefined, now: DayMinute): Points {
  const { first, last, isWeekday } = days
  const isOver = isWeekday && part === 'morning' && first === now.day && now.minute >= NOON
  const to = last > first ? { day: last, minute: null } : null
  return { from: { day: isOver ? nextTimeOf(days) : first, minute: null }, to }
}

export function pointsOfClock(
  clock: ClockPhrase,
  days: NamedDays | undefined,
  context: ClockContext,
): Points | null {
  const start = startOf(clock, days, context)
  if (!start) return null
  const { day, minutes } = start
  if (!minutes) return { from: { day, minute: null }, to: null }
  const nextDay = context.isNight && minutes[0] < NIGHT_END ? MINUTES_PER_DAY : 0
  const from = dayMinute(day, minutes[0] + nextDay)
  const end = minutes[1] === null ? null : minutes[1] + nextDay
  const lastDay = days !== undefined && days.last > days.first ? days.last : null
  if (end !== null) return { from, to: dayMinute(lastDay ?? day, end) }
  return { from, to: lastDay === null ? null : { day: lastDay, minute: null } }
}

/**
 * A time without a day, or with just a weekday, is always in the future. `minutes` is null if it may be in the morning or
 * in the evening. Returns null if even the day isn't clear.
 */
function startOf(
  clock: ClockPhrase,
  days: NamedDays | undefined,
  { now, earliest, mayBeBeforeNoon, isNight, isNightJourney }: ClockContext,
): { day: string; minutes: Minutes | null } | null {
  const minutes = minutesOf(clock, earliest ?? USUAL_START)
  if (days && (days.first !== now.day || days.isWeekday)) {
    // Tickets have the day of departure: "night bus 5 May 1:15" isn't on 6 May.
    const isAtNight = isNightJourney && !isNight && minutes[0] >= MINUTES_PER_DAY
    if (isAtNight && days.first !== now.day) return { day: shiftDay(days.first, -1), minutes }
    const isOver = days.first === now.day && minutes[0] <= now.minute
    return { day: isOver ? nextTimeOf(days) : days.first, minutes }
  }
  // At 10am, "at 9" means 9pm, because 9am is over.
  const upcoming = minutesOf(clock, earliest ?? Math.max(MIN_MINUTE_TODAY, now.minute))
  // "Night bus at 2" is tonight, although it is after midnight.
  const isThisDay = upcoming[0] < MINUTES_PER_DAY || clock.first.isExact || earliest !== null
  const isToday = upcoming[0] > now.minute && isThisDay
  // At 9pm, "supermarket at 10:30" is probably tomorrow, but "call Ana at 10:30" isn't.
  const isSure = days || earliest !== null || clock.first.isExact || now.minute < LATE_EVENING
  if (isToday && mayBeBeforeNoon && now.minute < clock.first.minute)
    return { day: now.day, minutes: null }
  if (isToday) return isSure ? { day: now.day, minutes: upcoming } : null
  // "Haircut today at 12", typed at two, can't mean what is over.
  if (days) return { day: now.day, minutes: clock.first.isExact ? minutes : null }
  // At 9pm, "taxi at 7" is tomorrow, probably in the morning.
  const isUnclear = earliest === null && mayBeEarly(clock)
  return { day: shiftDay(now.day, 1), minutes: isUnclear ? null : minutes }
}

function nextTimeOf({ first, repeat }: NamedDays): string {
  return repeat ? nextRepeatDay(repeat, first) : shiftDay(first, 7)
}

/** The day and minute in the reader's own time zone. */
export function pointInZone({ day, minute, zone: named }: Point, zone: string): Point {
  return minute === null || !named
    ? { day, minute }
    : dayMinuteAt(instantOfDayMinute({ day, minute }, named), zone)
}
