import { minuteRangeWording } from '@fendles/app/base/dates/whenWording'
import { dayMinuteAt, MINUTES_PER_DAY } from '@fendles/core/dates/dayMinutes'
import { eventFirstDay, eventLastDay } from '@fendles/core/events/eventDays'
import type { EventTimes } from '@fendles/core/events/eventTimes'
import { eventTimeWording, lastsADay } from '../eventTimeWording'
import type { Minutes } from './quietHours'

/** The part of a day that an event with a time takes up. An event without an end has no length. */
export type DayPart = Minutes & {
  continuesFromPrevious: boolean
  continuesToNext: boolean
  /** The event's start and end. If it lasts a day or longer, only the part on this day. */
  time: string | null
}

/** Null if the event isn't on this day. */
export function dayPartOf(
  event: EventTimes & { startsAt: string },
  day: string,
  zone: string,
): DayPart | null {
  const firstDay = eventFirstDay(event, zone)
  const lastDay = eventLastDay(event, zone)
  if (firstDay === null || lastDay === null || day < firstDay || day > lastDay) return null
  const start = dayMinuteAt(event.startsAt, zone).minute
  const end = endMinute(event, lastDay, zone)
  const continuesFromPrevious = day > firstDay
  const continuesToNext = day < lastDay
  const from = continuesFromPrevious ? 0 : start
  return {
    from,
    // When the clocks go back, an event can end at an earlier clock time than it began.
    to: continuesToNext ? MINUTES_PER_DAY : Math.max(from, end ?? from),
    continuesFromPrevious,
    continuesToNext,
    time: lastsADay(event) ? eventTimeWording(event, day, zone) : minuteRangeWording(start, end),
  }
}

function endMinute(
  { startsAt, endsAt }: EventTimes & { startsAt: string },
  lastDay: string,
  zone: string,
): number | null {
  if (endsAt === null || Date.parse(endsAt) <= Date.parse(startsAt)) return null
  const end = dayMinuteAt(endsAt, zone)
  // Midnight counts as the end of the day before it.
  return end.day > lastDay ? MINUTES_PER_DAY : end.minute
}
