import { DAY_MS, instantToWall, readableZone, wallToInstant } from '../../dates/zones'
import type { EventTimes } from '../eventTimes'
import { dayKeyToWall, floorDay, instantKeyToMs, wallKeyToWall } from './wallTime'

/** The first occurrence of a series in local time. All others are computed from it. */
export type SeriesFrame = {
  allDay: boolean
  /** Null for a floating series, which happens at the same clock time in every zone. */
  zone: string | null
  /** A local time as a number (`wall`): 9:00 has the milliseconds of 9:00 UTC. */
  startWall: number
  wallLength: number | null
  /** The real duration, even if the clocks change. Null for all-day and floating series. */
  exactLength: number | null
}

/** Whether an event happens at the same clock time in every zone. Such times are stored as if they were UTC. */
export function isFloating({ allDay, timezone }: Pick<EventTimes, 'allDay' | 'timezone'>): boolean {
  return !allDay && !timezone
}

export function frameOf({ startsAt, endsAt, allDay, timezone }: EventTimes): SeriesFrame | null {
  const start = startsAt === null ? null : instantKeyToMs(startsAt)
  if (start === null) return null
  const statedEnd = endsAt === null ? null : instantKeyToMs(endsAt)
  const end = statedEnd !== null && statedEnd > start ? statedEnd : null
  if (isFloating({ allDay, timezone })) {
    const wallLength = end === null ? null : end - start
    return { allDay, zone: null, startWall: start, wallLength, exactLength: null }
  }
  const zone = readableZone(timezone)
  const wall = instantToWall(start, zone)
  const startWall = allDay ? floorDay(wall) : wall
  if (!allDay) {
    const wallLength = end === null ? null : instantToWall(end, zone) - startWall
    const exactLength = end === null ? null : end - start
    return { allDay, zone, startWall, wallLength, exactLength }
  }
  // The moment just before the end is on the last day, even if the clocks skip midnight.
  const lastDay = end === null ? null : floorDay(instantToWall(end - 1, zone))
  const wallLength = lastDay === null ? null : lastDay + DAY_MS - startWall
  return { allDay, zone, startWall, wallLength, exactLength: null }
}

/**
 * Converts `key` (a day, a local time or an instant) to the series' local time. `dayOnly` is true
 * if the series has a time but `key` is only a day.
 */
export function localTimeOfKey(
  { allDay, zone, startWall }: Pick<SeriesFrame, 'allDay' | 'zone' | 'startWall'>,
  key: string,
): { wall: number; dayOnly: boolean } | null {
  const day = dayKeyToWall(key)
  if (day !== null) {
    if (allDay) return { wall: day, dayOnly: false }
    return { wall: day + startWall - floorDay(startWall), dayOnly: true }
  }
  const instant = instantKeyToMs(key)
  const wall =
    instant !== null && zone
      ? wallOfOccurrence(instant, { zone, startWall })
      : (instant ?? wallKeyToWall(key))
  return wall === null ? null : { wall: allDay ? floorDay(wall) : wall, dayOnly: false }
}

/**
 * The local time of the occurrence that begins at `instant`. On a day when the clocks skip 2:30, an
 * occurrence at 2:30 begins at 3:30, but this still returns 2:30.
 */
export function wallOfOccurrence(
  instant: number,
  { zone, startWall }: { zone: string; startWall: number },
): number {
  const wall = instantToWall(instant, zone)
  const usual = floorDay(wall) + startWall - floorDay(startWall)
  return wallToInstant(usual, zone) === instant ? usual : wall
}

export function zoneForLocalTimes({ zone }: SeriesFrame, viewerZone: string): string {
  return zone ?? viewerZone
}

export function occurrenceInstants(
  frame: SeriesFrame,
  wall: number,
  viewerZone: string,
): { start: number; end: number | null } {
  const zone = zoneForLocalTimes(frame, viewerZone)
  const start = wallToInstant(wall, zone)
  if (frame.exactLength !== null) return { start, end: start + frame.exactLength }
  const end = frame.wallLength === null ? null : wallToInstant(wall + frame.wallLength, zone)
  return { start, end }
}
