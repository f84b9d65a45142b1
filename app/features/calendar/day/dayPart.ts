import { minuteRangeWording } from '@fendles/app/base/dates/whenWording'
import { dayMinuteAt, MINUTES_PER_DAY } from '@fendles/core/dates/dayMinutes'
import { eventFirstDay, eventLastDay } from '@fendles/core/events/eventDays'
import type { EventTimes } from '@fendles/core/events/eventTimes'
import { eventTimeWording, lastsADay } from '../eventTimeWording'
import type { Minutes } from './quietHours'

/** What an event with a time takes of one day. Without an end it takes a moment. */
export type DayPart = Minutes & {
  /** It began on an earlier day. */
  continuesFromPrevious: boolean
  /** It goes on into a later day. */
  continuesToNext: boolean
  /** When the event begins and ends, or of one that lasts days, what it takes of this one. */
  time: string | null
}

/** Null on other days. */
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
    // Where the clocks go back, an event can end at an earlier hour than it began.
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
  // Midnight belongs to the day that it ends.
  return end.day > lastDay ? MINUTES_PER_DAY : end.minute
}
