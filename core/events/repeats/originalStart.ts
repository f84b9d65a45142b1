import { instantToWall, readableZone } from '../../dates/zones'
import type { EventTimes } from '../eventTimes'
import { wallOfOccurrence } from './seriesFrame'
import { dayKeyOfWall, instantKeyToMs, wallKey } from './wallTime'

/**
 * Returns the local start of the occurrence that begins at `instantText`: "2027-03-08T02:30:00", or
 * "2027-03-08" if the series is all-day. `zone` replaces the time zone of an all-day series. Other
 * series only use `zone` if they have no time zone.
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
  const start = startsAt === null ? null : instantKeyToMs(startsAt)
  if (start === null) return wallKey(instantToWall(instant, zoneOfSeries))
  const startWall = timezone ? instantToWall(start, zoneOfSeries) : start
  return wallKey(wallOfOccurrence(instant, { zone: zoneOfSeries, startWall }))
}
