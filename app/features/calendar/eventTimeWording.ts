import { clockTimeInZone } from '@fendles/core/dates/dayMinutes'
import {
  ALL_DAY_WORDING,
  clockRangeWording,
  clockUntilWording,
  clockWording,
} from '@fendles/core/dates/dayWording'
import { DAY_MS } from '@fendles/core/dates/zones'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { eventFirstDay, eventLastDay } from '@fendles/core/events/eventDays'

type TimedEvent = Pick<CalendarEvent, 'startsAt' | 'endsAt' | 'allDay' | 'timezone'>

/**
 * When an event takes place on one of its days: "9–10:30am", "until 2am", "all day". Null for a timed event on
 * any other day.
 */
export function eventTimeWording(event: TimedEvent, day: string, zone: string): string | null {
  if (event.allDay) return ALL_DAY_WORDING
  const first = eventFirstDay(event, zone)
  const last = eventLastDay(event, zone)
  if (first === null || last === null || day < first || day > last) return null
  const end = event.endsAt === null ? null : clockTimeInZone(event.endsAt, zone)
  if (day === first) {
    return clockRangeWording(clockTimeInZone(event.startsAt, zone), lastsADay(event) ? null : end)
  }
  if (day < last) return ALL_DAY_WORDING
  return end && clockUntilWording(end)
}

/** Whether an event lasts 24 hours or more. "10–11am" would look as if such an event took one hour. */
export function lastsADay({ startsAt, endsAt }: TimedEvent): boolean {
  return endsAt !== null && Date.parse(endsAt) - Date.parse(startsAt) >= DAY_MS
}

/** "9am" on the first day of an event, "until 9am" on its last. Null on all other days and for all-day events. */
export function shortEventTime(event: TimedEvent, day: string, zone: string): string | null {
  if (event.allDay) return null
  if (day === eventFirstDay(event, zone)) return clockWording(clockTimeInZone(event.startsAt, zone))
  return day === eventLastDay(event, zone) ? eventTimeWording(event, day, zone) : null
}
