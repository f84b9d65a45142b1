import { remainder } from '../values/remainder'
import { twoDigits } from '../values/twoDigits'
import { dayNumberOf, shiftDay } from './dayKeys'
import { DAY_MS, type Instant, instantToWall, wallToInstant } from './zones'

export const MINUTES_PER_DAY = 1440

export type DayMinute = { day: string; minute: number }

/** `minute` can be 1440 or more: 1500 gives 1:00 on the next day. */
export function dayMinute(day: string, minute: number): DayMinute {
  const days = Math.floor(minute / MINUTES_PER_DAY)
  return { day: shiftDay(day, days), minute: minute - days * MINUTES_PER_DAY }
}

export function dayMinuteAt(instant: Instant, zone: string): DayMinute {
  const wall = instantToWall(new Date(instant).getTime(), zone)
  return dayMinute('1970-01-01', Math.floor(wall / 60_000))
}

/** "17:00" */
export function clockTime(minute: number): string {
  const wrapped = remainder(Math.trunc(minute), MINUTES_PER_DAY)
  return `${twoDigits(Math.floor(wrapped / 60))}:${twoDigits(wrapped % 60)}`
}

export function clockTimeInZone(instant: Instant, zone: string): string {
  return clockTime(dayMinuteAt(instant, zone).minute)
}

/** Parses "17:00" into minutes since midnight. */
export function minuteOfClock(time: string): number {
  const [hour = 0, minute = 0] = time.split(':').map(Number)
  return hour * 60 + minute
}

export function instantOfDayMinute({ day, minute }: DayMinute, zone: string): number {
  return wallToInstant(dayNumberOf(day) * DAY_MS + minute * 60_000, zone)
}
