import { dayNumberOf, shiftDay } from './dayKeys'
import { DAY_MS, type Instant, instantToWall, wallToInstant } from './zones'

export const MINUTES_PER_DAY = 1440

/** A minute of a day, as the clock of some zone shows it. */
export type DayMinute = { day: string; minute: number }

/** Minutes past midnight count into the next day. */
export function dayMinute(day: string, minute: number): DayMinute {
  const days = Math.floor(minute / MINUTES_PER_DAY)
  return { day: shiftDay(day, days), minute: minute - days * MINUTES_PER_DAY }
}

export function dayMinuteAt(instant: Instant, zone: string): DayMinute {
  const wall = instantToWall(new Date(instant).getTime(), zone)
  return dayMinute('1970-01-01', Math.floor(wall / 60_000))
}

/** The minute of the day that a clock shows as "17:00". */
export function minuteOfClock(time: string): number {
  const [hour = 0, minute = 0] = time.split(':').map(Number)
  return hour * 60 + minute
}

export function instantOfDayMinute({ day, minute }: DayMinute, zone: string): number {
  return wallToInstant(dayNumberOf(day) * DAY_MS + minute * 60_000, zone)
}
