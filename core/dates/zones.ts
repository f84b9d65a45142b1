import { IANAZone } from 'luxon'

/** Milliseconds since 1970, a Date, or ISO 8601 text. */
export type Instant = number | Date | string

/** Both are UTC texts. `end` is the first instant after the period. */
export type UtcRange = { start: string; end: string }

type CalendarParts = { year: number; month: number; day: number }
type ClockParts = { hour: number; minute: number }
type WallClock = CalendarParts & ClockParts & { second: number }

export const DAY_MS = 86_400_000

// The caches below are cleared when they reach these sizes.
const MAX_KNOWN_NAMES = 512
const MAX_ZONES = 256
const MAX_DAY_OFFSETS = 40_000

const knownNames = new Map<string, boolean>()

/** Offsets by UTC day. Null marks a day on which the offset changes. */
type ZoneOffsets = { zone: IANAZone; byDay: Map<number, number | null> }
const zoneOffsets = new Map<string, ZoneOffsets>()
let dayOffsetCount = 0

/**
 * The device's time zone, or "UTC" if the device reports an unknown one, as some browsers do. Other
 * code in `core/` never calls this, but receives the zone as an argument.
 */
export function getDeviceTimezone(): string {
  try {
    return readableZone(new Intl.DateTimeFormat().resolvedOptions().timeZone)
  } catch {
    return 'UTC'
  }
}

export function isValidZoneName(name: string): boolean {
  const cached = knownNames.get(name)
  if (cached !== undefined) return cached
  if (knownNames.size >= MAX_KNOWN_NAMES) knownNames.clear()
  // Some platforms accept "+05:00" as a zone and others don't, so we never do.
  const valid = /^[A-Za-z]/.test(name) && IANAZone.isValidZone(name)
  knownNames.set(name, valid)
  return valid
}

export function readableZone(name: string | null | undefined): string {
  return name && isValidZoneName(name) ? name : 'UTC'
}

/**
 * The offset of a time zone from UTC, in milliseconds. Add it to an instant to get local time. Offsets are cached by
 * day, because computing them is slow on phones. On days with a clock change, they are computed each time.
 */
export function offsetAt(zone: string, instant: number): number {
  if (zone === 'UTC') return 0
  const day = Math.floor(instant / DAY_MS)
  const { zone: entry, byDay } = offsetsOf(zone)
  let offset = byDay.get(day)
  if (offset === undefined) {
    const first = exactOffset(entry, day * DAY_MS)
    const last = exactOffset(entry, (day + 1) * DAY_MS - 1)
    offset = first === last ? first : null
    rememberDayOffset(zone, day, offset)
  }
  return offset ?? exactOffset(entry, instant)
}

function offsetsOf(zone: string): ZoneOffsets {
  const cached = zoneOffsets.get(zone)
  if (cached) return cached
  if (zoneOffsets.size >= MAX_ZONES) forgetOffsets()
  const fresh = { zone: IANAZone.create(zone), byDay: new Map() }
  zoneOffsets.set(zone, fresh)
  return fresh
}

function rememberDayOffset(zone: string, day: number, offset: number | null) {
  if (dayOffsetCount >= MAX_DAY_OFFSETS) forgetOffsets()
  offsetsOf(zone).byDay.set(day, offset)
  dayOffsetCount += 1
}

function forgetOffsets() {
  zoneOffsets.clear()
  dayOffsetCount = 0
}

function exactOffset(entry: IANAZone, instant: number): number {
  return Math.round(entry.offset(instant) * 60_000)
}

/**
 * Converts an instant to local time. Local times are represented as the milliseconds that the same date and time would
 * have in UTC. An unknown zone counts as UTC.
 */
export function instantToWall(instant: number, zone: string | null | undefined): number {
  return instant + offsetAt(readableZone(zone), instant)
}

/**
 * Converts local time to an instant. If the clocks show that time twice, this returns the first one. If they skip it,
 * the result is later by the length of the gap. An unknown zone counts as UTC.
 */
export function wallToInstant(wall: number, zone: string | null | undefined): number {
  const name = readableZone(zone)
  if (name === 'UTC') return wall
  const before = offsetAt(name, wall - DAY_MS)
  const after = offsetAt(name, wall + DAY_MS)
  const withBefore = wall - before
  const withAfter = wall - after
  if (before === after) return withBefore
  const beforeHolds = offsetAt(name, withBefore) === before
  const afterHolds = offsetAt(name, withAfter) === after
  if (beforeHolds && afterHolds) return Math.min(withBefore, withAfter)
  return afterHolds ? withAfter : withBefore
}

export function dayKeyInZone(instant: Instant, zone: string): string {
  return wallDate(instant, zone).toISOString().slice(0, 10)
}

export function monthKeyInZone(instant: Instant, zone: string): string {
  return dayKeyInZone(instant, zone).slice(0, 7)
}

export function calendarPartsInZone(instant: Instant, zone: string): CalendarParts {
  const { year, month, day } = wallClockInZone(instant, zone)
  return { year, month, day }
}

export function hourMinuteInZone(instant: Instant, zone: string): ClockParts {
  const wall = wallDate(instant, zone)
  return { hour: wall.getUTCHours(), minute: wall.getUTCMinutes() }
}

/** `weekday` is 0 for Sunday. */
export function wallClockInZone(instant: Instant, zone: string): WallClock & { weekday: number } {
  const wall = wallDate(instant, zone)
  return {
    year: wall.getUTCFullYear(),
    month: wall.getUTCMonth() + 1,
    day: wall.getUTCDate(),
    hour: wall.getUTCHours(),
    minute: wall.getUTCMinutes(),
    second: wall.getUTCSeconds(),
    weekday: wall.getUTCDay(),
  }
}

export function dayDiffInZone(from: Instant, to: Instant, zone: string): number {
  return dayNumber(wallDate(to, zone)) - dayNumber(wallDate(from, zone))
}

export function zonedDayRangeUtc(dayKey: string, zone: string): UtcRange {
  const [year, month, day] = keyNumbers(dayKey)
  return midnights([year, month, day], [year, month, day + 1], zone)
}

export function zonedDayRangeForInstant(instant: Instant, zone: string): UtcRange {
  return zonedDayRangeUtc(dayKeyInZone(instant, zone), zone)
}

/** Weeks run from Monday to Sunday. */
export function zonedWeekRangeForInstant(instant: Instant, zone: string): UtcRange {
  const { year, month, day, weekday } = wallClockInZone(instant, zone)
  const monday = day - ((weekday + 6) % 7)
  return midnights([year, month, monday], [year, month, monday + 7], zone)
}

export function zonedMonthRangeUtc(monthKey: string, zone: string): UtcRange {
  const [year, month] = keyNumbers(monthKey)
  return midnights([year, month, 1], [year, month + 1, 1], zone)
}

export function zonedYearRangeUtc(year: number, zone: string): UtcRange {
  return midnights([year, 1, 1], [year + 1, 1, 1], zone)
}

/** Local time at an instant, as a Date to read through its UTC fields. */
function wallDate(instant: Instant, zone: string): Date {
  requireZone(zone)
  const time = new Date(instant).getTime()
  if (Number.isNaN(time)) throw new RangeError(`"${instant}" is not a time.`)
  return new Date(time + offsetAt(zone, time))
}

function midnights(start: YearMonthDay, end: YearMonthDay, zone: string): UtcRange {
  return { start: midnight(start, zone), end: midnight(end, zone) }
}

/** Months and days may be out of range; they roll over. */
type YearMonthDay = [year: number, month: number, day: number]

function midnight([year, month, day]: YearMonthDay, zone: string): string {
  requireZone(zone)
  // `Date.UTC` reads years below 100 as 19xx.
  const wall = new Date(0).setUTCFullYear(year, month - 1, day)
  return new Date(wallToInstant(wall, zone)).toISOString()
}

function requireZone(zone: string) {
  if (!isValidZoneName(zone)) throw new RangeError(`"${zone}" is not a time zone.`)
}

function keyNumbers(key: string): YearMonthDay {
  const [year = Number.NaN, month = Number.NaN, day = Number.NaN] = key.split('-').map(Number)
  return [year, month, day]
}

function dayNumber(date: Date): number {
  return Math.floor(date.getTime() / DAY_MS)
}
