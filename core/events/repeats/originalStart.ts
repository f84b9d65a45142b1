import { instantToWall, readableZone } from '../../dates/zones'
import type { EventTimes } from '../eventTimes'
import { wallOfDate } from './seriesFrame'
import { dayKeyOfWall, instantKeyToMs, wallKey } from './wallTime'

/**
 * The key of the date that begins at an instant: a day for all-day series, otherwise a local time. `zone` replaces the
 * time zone of an all-day series. For timed series, it is only used if they have no time zone.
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
  return wallKey(wallOfDate(instant, { zone: zoneOfSeries, startWall }))
}
