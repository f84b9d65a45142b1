import { DAY_MS, instantToWall, readableZone, wallToInstant } from '../../dates/zones'
import type { EventTimes } from '../eventTimes'
import { dayKeyToWall, floorDay, instantKeyToMs, wallKeyToWall } from './wallTime'

/** The first date of a series in wall time, from which all others are counted. */
export type SeriesFrame = {
  allDay: boolean
  /** Null for a floating series, which happens at its clock time wherever it is viewed. */
  zone: string | null
  startWall: number
  wallLength: number | null
  /** Timed dates keep their real length when the clocks change. */
  exactLength: number | null
}

/** Whether an event happens at its clock time wherever it is viewed. Its times are written as in UTC. */
export function isFloating({ allDay, timezone }: Pick<EventTimes, 'allDay' | 'timezone'>): boolean {
  return !allDay && !timezone
}

/** Null when the series has no readable start. */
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
  // The last day is read just before the end, which isn't midnight where the clocks skip it.
  const lastDay = end === null ? null : floorDay(instantToWall(end - 1, zone))
  const wallLength = lastDay === null ? null : lastDay + DAY_MS - startWall
  return { allDay, zone, startWall, wallLength, exactLength: null }
}

/** The wall time of the series that a day, wall or instant key stands for. */
export function faceOf(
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
      ? wallOfDate(instant, { zone, startWall })
      : (instant ?? wallKeyToWall(key))
  return wall === null ? null : { wall: allDay ? floorDay(wall) : wall, dayOnly: false }
}

/** The wall time of a date that begins at an instant: its usual one, also where the clocks skip it. */
export function wallOfDate(
  instant: number,
  { zone, startWall }: { zone: string; startWall: number },
): number {
  const wall = instantToWall(instant, zone)
  const usual = floorDay(wall) + startWall - floorDay(startWall)
  return wallToInstant(usual, zone) === instant ? usual : wall
}

/** The zone in which instants are read as the series' wall times. */
export function faceZone({ zone }: SeriesFrame, viewerZone: string): string {
  return zone ?? viewerZone
}

/** The instants at which a date of the series starts and ends. */
export function dateInstants(
  frame: SeriesFrame,
  wall: number,
  viewerZone: string,
): { start: number; end: number | null } {
  const zone = faceZone(frame, viewerZone)
  const start = wallToInstant(wall, zone)
  if (frame.exactLength !== null) return { start, end: start + frame.exactLength }
  const end = frame.wallLength === null ? null : wallToInstant(wall + frame.wallLength, zone)
  return { start, end }
}
