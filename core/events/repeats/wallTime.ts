import { isDayKey } from '../../dates/dayKeys'
import { DAY_MS } from '../../dates/zones'

// Occurrences of a series are computed in local time, whatever the time zone. In this folder,
// `wall` is a local time as a number: 9:00 on May 4 has the milliseconds of 9:00 UTC on May 4. A
// day is represented by its midnight.

/** The start of year 1. */
export const MIN_WALL_MS = -62_135_596_800_000
export const MAX_WALL_MS = Date.UTC(9999, 11, 31, 23, 59, 59)

const WALL_KEY = /^\d{4}-\d{2}-\d{2}T(?:[01]\d|2[0-3]):[0-5]\d:[0-5]\d$/
const COMPACT_FORM = /^(\d{4})(\d{2})(\d{2})(?:T(\d{2})(\d{2})(\d{2})(Z?))?$/

/** Reads YYYY-MM-DD. */
export function dayKeyToWall(text: string): number | null {
  return isDayKey(text) ? Date.parse(`${text}T00:00:00.000Z`) : null
}

/** Reads YYYY-MM-DDTHH:MM:SS. */
export function wallKeyToWall(text: string): number | null {
  return WALL_KEY.test(text) && isDayKey(text.slice(0, 10)) ? Date.parse(`${text}.000Z`) : null
}

/** Parses a UTC instant and drops fractions of a second. */
export function instantKeyToMs(text: string): number | null {
  const [, wallText] = /^(.{19})(?:\.\d+)?Z$/.exec(text) ?? []
  return wallText === undefined ? null : wallKeyToWall(wallText)
}

export function wallKey(wall: number): string {
  return new Date(wall).toISOString().slice(0, 19)
}

export function dayKeyOfWall(wall: number): string {
  return wallKey(wall).slice(0, 10)
}

export function floorDay(wall: number): number {
  return Math.floor(wall / DAY_MS) * DAY_MS
}

/** As in repeat rules: "2026-05-04" becomes "20260504". */
export function compactForm(key: string): string {
  return key.replace(/[-:]/g, '')
}

export function expandCompact(text: string): string | null {
  const match = COMPACT_FORM.exec(text)
  if (!match) return null
  const [, year, month, day, hour, minute, second, utc] = match
  const dayKey = `${year}-${month}-${day}`
  if (hour === undefined) return isDayKey(dayKey) ? dayKey : null
  const key = `${dayKey}T${hour}:${minute}:${second}`
  return wallKeyToWall(key) === null ? null : key + utc
}

/** Formats an instant, clamped to the years 1 to 9999, which every parser supports. */
export function utcText(instant: number): string {
  return new Date(Math.min(Math.max(instant, MIN_WALL_MS), MAX_WALL_MS + 999)).toISOString()
}
