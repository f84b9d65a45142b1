import { storedInstant } from '../../dates/isoInstant'
import { instantToWall } from '../../dates/zones'
import type { EventTimes } from '../eventTimes'

/** Converts times to clock times without a time zone. In Tokyo, 12:00 UTC becomes 21:00. */
export function floatingTimesOf(
  { startsAt, endsAt }: Pick<EventTimes, 'startsAt' | 'endsAt'>,
  zone: string,
): EventTimes {
  return {
    startsAt: floatingTime(startsAt, zone),
    endsAt: floatingTime(endsAt, zone),
    allDay: false,
    timezone: null,
  }
}

function floatingTime(text: string | null, zone: string): string | null {
  const instant = text === null ? null : storedInstant(text)
  return instant === null ? null : new Date(instantToWall(instant, zone)).toISOString()
}
