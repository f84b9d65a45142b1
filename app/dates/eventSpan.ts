import { dayNumberOf } from '@fendles/core/dates/dayKeys'
import { eventFirstDay, eventLastDay } from '@fendles/core/dates/eventDays'
import type { EventTimes, EventWhen } from '@fendles/core/dates/eventTimes'
import { DAY_MS, dayKeyInZone, hourMinuteInZone, wallToInstant } from '@fendles/core/dates/zones'
import {
  type DayMinute,
  DEFAULT_LENGTH_MINUTES,
  isWholeDay,
  lengthOf,
  spanBetween,
  type TimedSpan,
  timedSpan,
  type WhenSpan,
  wholeDaySpan,
} from './whenSpan'

/** An event without a usable end has a span of the default length. */
export type EventSpan = { span: WhenSpan; openEnded: boolean }

/** Null for an event without a date. */
export function spanOfEvent(event: EventTimes, zone: string): EventSpan | null {
  const { startsAt, endsAt } = event
  const firstDay = eventFirstDay(event, zone)
  if (startsAt === null || firstDay === null) return null
  if (event.allDay) {
    return { span: wholeDaySpan(firstDay, eventLastDay(event, zone) ?? firstDay), openEnded: false }
  }
  const start = dayMinuteOf(startsAt, zone)
  const span = endsAt === null ? null : spanBetween(start, dayMinuteOf(endsAt, zone))
  return span && lengthOf(span) > 0
    ? { span, openEnded: false }
    : { span: timedSpan(start.day, start.minute), openEnded: true }
}

export function whenOfSpan(span: WhenSpan, zone: string): EventWhen {
  return isWholeDay(span)
    ? { allDay: true, day: span.startDay, lastDay: span.endDay }
    : timedWhen(span, zone)
}

/** An event without an end keeps having none until it is given another length. */
export function whenOfEdit(span: WhenSpan, before: EventSpan, zone: string): EventWhen {
  if (isWholeDay(span)) return whenOfSpan(span, zone)
  const when = timedWhen(span, zone)
  const keepsNoEnd = before.openEnded && lengthOf(span) === DEFAULT_LENGTH_MINUTES
  return keepsNoEnd ? { ...when, endsAt: null } : when
}

function timedWhen({ startDay, startMinute, endDay, endMinute }: TimedSpan, zone: string) {
  return {
    startsAt: instantOf({ day: startDay, minute: startMinute }, zone),
    endsAt: instantOf({ day: endDay, minute: endMinute }, zone),
  }
}

function dayMinuteOf(instant: string, zone: string): DayMinute {
  const { hour, minute } = hourMinuteInZone(instant, zone)
  return { day: dayKeyInZone(instant, zone), minute: hour * 60 + minute }
}

function instantOf({ day, minute }: DayMinute, zone: string): string {
  const wall = dayNumberOf(day) * DAY_MS + minute * 60_000
  return new Date(wallToInstant(wall, zone)).toISOString()
}
