import type { EventTimes } from '../dates/eventTimes'
import { instantToWall, readableZone, wallToInstant } from '../dates/zones'
import { dayKeyOfWall, floorDay, instantKeyToMs, wallKey } from './wallTime'

/**
 * The start key of the date that begins at an instant: its day in an all-day series, else
 * its wall time. `zone` serves a series without one; for an all-day series it comes first.
 */
export function originalStartOf(
  { startsAt, allDay, timezone }: Pick<EventTimes, 'startsAt' | 'allDay' | 'timezone'>,
  instantText: string,
  zone: string | null,
): string {
  const instant = instantKeyToMs(instantText)
  if (instant === null) return instantText
  if (allDay) return dayKeyOfWall(instantToWall(instant, zone ?? timezone))
  const zoneOfSeries = readableZone(timezone ?? zone)
  const wall = instantToWall(instant, zoneOfSeries)
  const start = startsAt === null ? null : instantKeyToMs(startsAt)
  if (start === null) return wallKey(wall)
  const startWall = timezone ? instantToWall(start, zoneOfSeries) : start
  // A date whose time the clocks skip keeps that time in its key.
  const nominal = floorDay(wall) + startWall - floorDay(startWall)
  return wallKey(wallToInstant(nominal, zoneOfSeries) === instant ? nominal : wall)
}
