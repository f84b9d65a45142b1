import { dayMinuteAt, instantOfDayMinute } from '@fendles/core/dates/dayMinutes'
import { eventFirstDay, eventLastDay } from '@fendles/core/events/eventDays'
import type { EventTimes, EventWhen } from '@fendles/core/events/eventTimes'
import {
  DEFAULT_LENGTH_MINUTES,
  isWholeDay,
  lengthOf,
  spanBetween,
  type TimedSpan,
  timedSpan,
  type WhenSpan,
  wholeDaySpan,
} from './whenSpan'

/** For a timed event without a valid end, `openEnded` is true and the span has the default length. */
export type EventSpan = { span: WhenSpan; openEnded: boolean }

/** Null for an event without a date. */
export function spanOfEvent(event: EventTimes, zone: string): EventSpan | null {
  const { startsAt, endsAt } = event
  const firstDay = eventFirstDay(event, zone)
  if (startsAt === null || firstDay === null) return null
  if (event.allDay) {
    return { span: wholeDaySpan(firstDay, eventLastDay(event, zone) ?? firstDay), openEnded: false }
  }
  const start = dayMinuteAt(startsAt, zone)
  const span = endsAt === null ? null : spanBetween(start, dayMinuteAt(endsAt, zone))
  if (span && lengthOf(span) > 0) return { span, openEnded: false }
  // In the hour that is repeated when the clocks change, the end can appear to be before the start.
  const minutes = endsAt === null ? 0 : (Date.parse(endsAt) - Date.parse(startsAt)) / 60_000
  return minutes >= 1
    ? { span: timedSpan(start.day, start.minute, minutes), openEnded: false }
    : { span: timedSpan(start.day, start.minute), openEnded: true }
}

export function whenOfSpan(span: WhenSpan, zone: string): EventWhen {
  return isWholeDay(span)
    ? { allDay: true, day: span.startDay, lastDay: span.endDay }
    : timedWhen(span, zone)
}

/** An event without an end doesn't get one until its length is changed. */
export function whenOfEdit(span: WhenSpan, before: EventSpan, zone: string): EventWhen {
  if (isWholeDay(span)) return whenOfSpan(span, zone)
  const when = timedWhen(span, zone)
  const keepsNoEnd = before.openEnded && lengthOf(span) === DEFAULT_LENGTH_MINUTES
  return keepsNoEnd ? { ...when, endsAt: null } : when
}

/**
 * If the clocks go forward from 2:00 to 3:00, an event from 2:30 to 3:15 starts at 3:30. It then ends at 4:15, because
 * the end can't come before the start.
 */
function timedWhen(span: TimedSpan, zone: string) {
  const start = instantOfDayMinute({ day: span.startDay, minute: span.startMinute }, zone)
  const end = instantOfDayMinute({ day: span.endDay, minute: span.endMinute }, zone)
  const endsAt = end > start ? end : start + lengthOf(span) * 60_000
  return { startsAt: new Date(start).toISOString(), endsAt: new Date(endsAt).toISOString() }
}
