import { eventWhenOf } from '../eventDays'
import { type EventTimes, eventTimesOf } from '../eventTimes'
import { floatingTimesOf } from './floatingTimes'
import { isFloating } from './seriesFrame'

/**
 * Converts times that a person entered in their own time zone to the time zone of the event. A floating event, which
 * happens at the same clock time everywhere, gets clock times without a zone.
 */
export function convertToEventZone(event: EventTimes, stated: EventTimes): EventTimes {
  const { timezone } = stated
  if (timezone === null) return stated
  if (stated.allDay) {
    const days = eventWhenOf(stated)
    return (days && eventTimesOf(days, event.timezone ?? timezone)) ?? stated
  }
  if (isFloating(event)) return floatingTimesOf(stated, timezone)
  return { ...stated, timezone: event.timezone }
}
