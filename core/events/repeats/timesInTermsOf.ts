import { eventWhenOf } from '../eventDays'
import { type EventTimes, eventTimesOf } from '../eventTimes'
import { floatingTimesOf } from './floatingTimes'
import { isFloating } from './seriesFrame'

/**
 * The times that a person states where they are, in the terms of the event that gets them: by its
 * zone, or by the clock if it happens at its clock time everywhere. Times without a zone are so already.
 */
export function timesInTermsOf(event: EventTimes, stated: EventTimes): EventTimes {
  const { timezone } = stated
  if (timezone === null) return stated
  if (stated.allDay) {
    const days = eventWhenOf(stated)
    return (days && eventTimesOf(days, event.timezone ?? timezone)) ?? stated
  }
  if (isFloating(event)) return floatingTimesOf(stated, timezone)
  return { ...stated, timezone: event.timezone }
}
