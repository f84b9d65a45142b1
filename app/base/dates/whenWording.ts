import { isDayKey, monthKeyOfDay } from '@fendles/core/dates/dayKeys'
import { clockTime } from '@fendles/core/dates/dayMinutes'
import {
  ALL_DAY_WORDING,
  clockRangeWording,
  clockWording,
  dayDateLabel,
  dayValueWording,
  spokenDayWording,
  weekdayNumberWording,
} from '@fendles/core/dates/dayWording'
import { isWholeDay, lastDayOf, type TimedSpan, type WhenSpan } from './whenSpan'

const RANGE_DASH = '–'

// Used if today's date can't be parsed, so that dates are written in full.
const LONG_AGO = '0001-01-01'

/** Formats minutes since midnight. 60 and 1500 are both "1am". */
export function minuteClockWording(minute: number): string {
  return clockWording(clockTime(minute)) ?? ''
}

export function minuteRangeWording(startMinute: number, endMinute: number | null = null): string {
  const end = endMinute === null ? null : clockTime(endMinute)
  return clockRangeWording(clockTime(startMinute), end) ?? ''
}

/** The shortest form of a date relative to today: "Today", "Fri 3", "Mon 3 Jun". */
export function chipDayWording(day: string, today: string): string {
  if (!isDayKey(day)) return day
  if (day === today) return 'Today'
  return monthKeyOfDay(day) === monthKeyOfDay(readableToday(today))
    ? (weekdayNumberWording({ key: day, time: null }) ?? day)
    : shortDayWording(day, today)
}

export function shortDayWording(day: string, today: string): string {
  return dayValueWording({ key: day, time: null }, readableToday(today), day)
}

export function longDayWording(day: string, today: string): string {
  return spokenDayWording(day, readableToday(today)) ?? day
}

function oneDay(span: WhenSpan): boolean {
  return lastDayOf(span) === span.startDay
}

/** If the event is `openEnded`, the end of `span` is only assumed, so it isn't shown. */
export function chipWording(span: WhenSpan, today: string, openEnded = false): string {
  const start = chipDayWording(span.startDay, today)
  const end = chipDayWording(span.endDay, today)
  if (isWholeDay(span)) return oneDay(span) ? start : range(start, end)
  const { startMinute, endMinute } = span
  if (openEnded) return `${start}, ${minuteClockWording(startMinute)}`
  return oneDay(span)
    ? `${start}, ${hoursOfOneDay(span)}`
    : range(
        `${start}, ${minuteClockWording(startMinute)}`,
        `${end}, ${minuteClockWording(endMinute)}`,
      )
}

export function timeRowWording(span: WhenSpan, today: string, openEnded = false): string {
  if (isWholeDay(span)) return ALL_DAY_WORDING
  const { startMinute, endDay, endMinute } = span
  const start = minuteClockWording(startMinute)
  if (openEnded) return start
  return oneDay(span)
    ? hoursOfOneDay(span)
    : range(start, `${chipDayWording(endDay, today)}, ${minuteClockWording(endMinute)}`)
}

export function dayRowValue(span: WhenSpan, today: string): string {
  const start = shortDayWording(span.startDay, today)
  return oneDay(span) ? start : range(start, shortDayWording(span.endDay, today))
}

export function pageLineWording(span: WhenSpan, today: string, openEnded = false): string {
  const start = longDayWording(span.startDay, today)
  const end = longDayWording(span.endDay, today)
  if (isWholeDay(span)) {
    const days = oneDay(span) ? start : range(firstOfDays(span, start), end)
    return `${days} · ${ALL_DAY_WORDING}`
  }
  const { startMinute, endMinute } = span
  if (openEnded) return `${start} · ${minuteClockWording(startMinute)}`
  return oneDay(span)
    ? `${start} · ${hoursOfOneDay(span)}`
    : range(
        `${start}, ${minuteClockWording(startMinute)}`,
        `${end}, ${minuteClockWording(endMinute)}`,
      )
}

/** Shows both times even if they look the same, as for an event from midnight to midnight. */
function hoursOfOneDay({ startMinute, endMinute }: TimedSpan): string {
  const start = minuteClockWording(startMinute)
  return startMinute === endMinute
    ? `${start}${RANGE_DASH}${start}`
    : minuteRangeWording(startMinute, endMinute)
}

export function spokenSpan(span: WhenSpan, today: string, openEnded = false): string {
  return pageLineWording(span, today, openEnded)
    .replace(/\s*–\s*/g, ' to ')
    .replaceAll(' · ', ', ')
}

/** "Friday 3 – Sunday 5 May" names the month only once. */
function firstOfDays({ startDay, endDay }: WhenSpan, wording: string): string {
  const isOneMonth = monthKeyOfDay(startDay) === monthKeyOfDay(endDay)
  return isOneMonth ? dayDateLabel(startDay).split(' ', 2).join(' ') : wording
}

function range(start: string, end: string): string {
  return `${start} ${RANGE_DASH} ${end}`
}

function readableToday(today: string): string {
  return isDayKey(today) ? today : LONG_AGO
}
