import { isDayKey } from '@fendles/core/dates/dayKeys'
import { clockToken, dayMonthToken } from '@fendles/core/dates/dayWording'
import { storedInstant } from '@fendles/core/dates/isoInstant'
import { offsetAt } from '@fendles/core/dates/zones'
import type { EventTimes } from '@fendles/core/events/eventTimes'
import { twoDigits } from '@fendles/core/values/twoDigits'
import { factLine } from '@fendles/core/wording/factLine'
import { spanOfEvent } from '../../base/dates/eventSpan'
import type { Moment } from '../../base/dates/useMoment'
import { isWholeDay, lastDayOf } from '../../base/dates/whenSpan'
import { minuteClockWording, timeRowWording } from '../../base/dates/whenWording'
import { dayToken } from './thingDates'

/** "5 Mar, 7–9pm" in the event's time zone, which is named if the time there differs from the person's. */
export function eventWhen(event: EventTimes, moment: Moment): string | null {
  const { zone } = moment
  const eventZone = event.timezone?.trim() || null
  const when = spanOfEvent(event, eventZone ?? zone)
  if (!when) return null
  const { span, openEnded } = when
  const start = dayToken(span.startDay, moment)
  const lastDay = lastDayOf(span)
  const isOneDay = lastDay === span.startDay
  if (isWholeDay(span)) {
    return factLine([isOneDay ? start : `${start} until ${dayToken(lastDay, moment)}`, 'All day'])
  }
  const { startMinute, endDay, endMinute } = span
  const end = `${dayToken(endDay, moment)}, ${minuteClockWording(endMinute)}`
  const times =
    openEnded || isOneDay
      ? timeRowWording(span, span.startDay, openEnded)
      : `${minuteClockWording(startMinute)} until ${end}`
  return factLine([`${start}, ${times}`, eventZone && foreignZone(eventZone, { zone, event })])
}

function foreignZone(
  eventZone: string,
  { zone, event }: { zone: string; event: EventTimes },
): string | null {
  const start = Date.parse(event.startsAt ?? '')
  return offsetAt(eventZone, start) === offsetAt(zone, start) ? null : zoneInWords(eventZone)
}

/** "New York" */
function zoneInWords(zone: string): string {
  return (zone.split('/').at(-1) ?? zone).replaceAll('_', ' ')
}

const PAGE_TIME = /^(\d{4}-\d{2}-\d{2}T\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?)(Z|[+-]\d{2}:?\d{2})?$/i

/** Like `eventWhen`, for a date found on a web page. Names the page's UTC offset if it differs from the person's. */
export function pageEventWhen(stated: string, moment: Moment): string | null {
  const { now, zone } = moment
  if (isDayKey(stated.trim())) return dayToken(stated, moment)
  const [, clock, offset] = PAGE_TIME.exec(stated.trim()) ?? []
  const wall = clock === undefined ? null : storedInstant(`${clock}Z`)
  if (wall === null) return null
  const time = new Date(wall)
  const words = `${dayMonthToken(time, now, 'UTC')}, ${clockToken(time, 'UTC')}`
  const instant = offset === undefined ? null : storedInstant(stated.trim().toUpperCase())
  if (instant === null) return words
  const minutes = (wall - instant) / 60_000
  return minutes === offsetMinutes(zone, instant) ? words : `${words} ${offsetWording(minutes)}`
}

/** "GMT+5:30" */
function offsetWording(minutes: number): string {
  if (minutes === 0) return 'GMT'
  const size = Math.abs(minutes)
  const rest = size % 60
  const hours = `${minutes < 0 ? '-' : '+'}${Math.floor(size / 60)}`
  return `GMT${hours}${rest === 0 ? '' : `:${twoDigits(rest)}`}`
}

function offsetMinutes(zone: string, instant: number): number {
  return Math.round(offsetAt(zone, instant) / 60_000)
}
