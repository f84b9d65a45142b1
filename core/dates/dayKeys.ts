import { twoDigits } from '../values/twoDigits'
import { DAY_MS, wallToInstant } from './zones'

/** A day key such as "2026-03-02", in the device's time zone. */
export function formatDayKey(date: Date): string {
  const year = String(date.getFullYear()).padStart(4, '0')
  return `${year}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

export function isDayKey(value: unknown): value is string {
  if (typeof value !== 'string' || !/^\d{4}-\d{2}-\d{2}$/.test(value)) return false
  // `Date` turns 30 February into a day in March, so check that month and day are still the same.
  const [month, day] = [monthIndexOf(value), Number(value.slice(8))]
  const date = new Date(new Date(0).setUTCFullYear(yearOfMonth(value), month, day))
  return date.getUTCMonth() === month && date.getUTCDate() === day
}

/** The start of a day in the device's time zone. */
export function parseDayKey(key: string): Date {
  const date = new Date(2000, 0)
  // The Date constructor reads years below 100 as 19xx.
  date.setFullYear(yearOfMonth(key), monthIndexOf(key), Number(key.slice(8, 10)))
  return date
}

/** Keeps the time of day. */
export function addDays(date: Date, n: number): Date {
  const moved = new Date(date)
  moved.setDate(moved.getDate() + n)
  return moved
}

export function shiftDay(key: string, n: number): string {
  return new Date((dayNumberOf(key) + n) * DAY_MS).toISOString().slice(0, 10)
}

/** `count` days in a row, beginning with `first`. */
export function daysFrom(first: string, count: number): string[] {
  return Array.from({ length: count }, (_, n) => shiftDay(first, n))
}

/** Days since 1 January 1970. */
export function dayNumberOf(key: string): number {
  return Date.parse(`${key}T00:00:00.000Z`) / DAY_MS
}

/** The first instant of a day in a time zone. This isn't midnight if the clocks skip it. */
export function startOfDay(key: string, zone: string | null | undefined): number {
  return wallToInstant(dayNumberOf(key) * DAY_MS, zone)
}

/** Weeks begin on Monday. */
export function mondayOf(key: string): string {
  return shiftDay(key, -weekdayColumn(parseDayKey(key)))
}

/** 0 for Monday to 6 for Sunday. */
export function weekdayColumn(date: Date): number {
  return (date.getDay() + 6) % 7
}

export function monthKeyOfDay(key: string): string {
  return key.slice(0, 7)
}

export function shiftMonth(monthKey: string, n: number): string {
  const firstDay = new Date(`${monthKey}-01T00:00:00.000Z`)
  firstDay.setUTCMonth(firstDay.getUTCMonth() + n)
  return firstDay.toISOString().slice(0, 7)
}

export function yearOfMonth(monthKey: string): number {
  return Number(monthKey.slice(0, 4))
}

/** 0 for January to 11 for December. */
export function monthIndexOf(monthKey: string): number {
  return Number(monthKey.slice(5, 7)) - 1
}

export function monthKeysOfYear(year: number): string[] {
  return Array.from({ length: 12 }, (_, month) => `${year}-${twoDigits(month + 1)}`)
}
