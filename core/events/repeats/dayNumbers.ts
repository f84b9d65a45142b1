import { DAY_MS } from '../../dates/zones'
import { remainder } from '../../values/remainder'

/** Days since 1 January 1970. Months start at 0; months and dates may be out of range and roll over. */
export function dayNumber(year: number, month: number, date: number): number {
  return new Date(0).setUTCFullYear(year, month, date) / DAY_MS
}

/** The day number of a local time in milliseconds (see `wallTime.ts`). */
export function dayOfWall(wall: number): number {
  return Math.floor(wall / DAY_MS)
}

/** 0 for Monday to 6 for Sunday. */
export function weekdayOf(day: number): number {
  return remainder(day + 3, 7)
}
