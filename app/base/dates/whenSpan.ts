import { dayNumberOf, shiftDay } from '@fendles/core/dates/dayKeys'
import { type DayMinute, dayMinute, MINUTES_PER_DAY } from '@fendles/core/dates/dayMinutes'
import { remainder } from '@fendles/core/values/remainder'

export const DEFAULT_START_MINUTE = 540
export const DEFAULT_LENGTH_MINUTES = 60
export const MIN_LENGTH_MINUTES = 15
const HALF_DAY = MINUTES_PER_DAY / 2

/** Lasts until the end of its last day. */
type WholeDaySpan = {
  startDay: string
  startMinute: null
  endDay: string
  endMinute: null
}

/** Minutes since midnight. The end is exclusive. */
export type TimedSpan = {
  startDay: string
  startMinute: number
  endDay: string
  endMinute: number
}

/** The time of an event as people see and edit it: days and clock times without a time zone. */
export type WhenSpan = WholeDaySpan | TimedSpan

export function wholeDaySpan(startDay: string, endDay = startDay): WholeDaySpan {
  const lastDay = endDay < startDay ? startDay : endDay
  return { startDay, startMinute: null, endDay: lastDay, endMinute: null }
}

export function timedSpan(
  startDay: string,
  startMinute: number,
  length = DEFAULT_LENGTH_MINUTES,
): TimedSpan {
  const start = isMinute(startMinute) ? startMinute : DEFAULT_START_MINUTE
  const usableLength = Number.isFinite(length)
    ? Math.max(Math.round(length), MIN_LENGTH_MINUTES)
    : DEFAULT_LENGTH_MINUTES
  return spanBetween(
    { day: startDay, minute: start },
    { day: startDay, minute: start + usableLength },
  )
}

export function isWholeDay(span: WhenSpan): span is WholeDaySpan {
  return span.startMinute === null
}

export function lengthOf({ startDay, startMinute, endDay, endMinute }: TimedSpan): number {
  const days = dayNumberOf(endDay) - dayNumberOf(startDay)
  return days * MINUTES_PER_DAY + endMinute - startMinute
}

/** An event that ends at midnight doesn't include the day that begins there. */
export function lastDayOf({ startDay, endDay, endMinute }: WhenSpan): string {
  return endMinute === 0 && endDay > startDay ? shiftDay(endDay, -1) : endDay
}

/** `end.minute` may be past midnight: 1500 is 1am on the next day. */
export function spanBetween(start: DayMinute, end: DayMinute): TimedSpan {
  const { day: endDay, minute: endMinute } = dayMinute(end.day, end.minute)
  return { startDay: start.day, startMinute: start.minute, endDay, endMinute }
}

export function sameSpan(a: WhenSpan, b: WhenSpan): boolean {
  return hasSameStart(a, b) && a.endDay === b.endDay && a.endMinute === b.endMinute
}

export function hasSameStart(a: WhenSpan, b: WhenSpan): boolean {
  return a.startDay === b.startDay && a.startMinute === b.startMinute
}

/** Keeps the times and the length. */
export function moveToDay<Span extends WhenSpan>(span: Span, day: string): Span {
  const days = dayNumberOf(day) - dayNumberOf(span.startDay)
  return { ...span, startDay: day, endDay: shiftDay(span.endDay, days) }
}

export function setStartMinute(span: WhenSpan, minute: number): TimedSpan {
  return isWholeDay(span)
    ? timedSpan(span.startDay, minute)
    : timedSpan(span.startDay, minute, lengthOf(span))
}

export function setEndDay(span: WhenSpan, endDay: string): WhenSpan {
  return isWholeDay(span) ? wholeDaySpan(span.startDay, endDay) : repairSpan({ ...span, endDay })
}

/**
 * Changes the end time. "10pm to 2am" ends on the next day. "10am to 9am" would last over 12 hours,
 * so it counts as a mistake, and the event lasts an hour. An event that already lasts over 12 hours
 * keeps its end day.
 */
export function setEndMinute(span: WhenSpan, endMinute: number): WhenSpan {
  if (isWholeDay(span)) return span
  const length = remainder(endMinute - span.startMinute, MINUTES_PER_DAY)
  const isShort = length >= MIN_LENGTH_MINUTES && Math.max(length, lengthOf(span)) <= HALF_DAY
  return isShort && isMinute(endMinute)
    ? timedSpan(span.startDay, span.startMinute, length)
    : repairSpan({ ...span, endMinute })
}

/** A multi-day event keeps its last day. */
export function setWholeDay(
  span: WhenSpan,
  whole: boolean,
  startMinute = DEFAULT_START_MINUTE,
): WhenSpan {
  if (whole === isWholeDay(span)) return span
  if (whole) return wholeDaySpan(span.startDay, lastDayOf(span))
  const start = isMinute(startMinute) ? startMinute : DEFAULT_START_MINUTE
  return spanBetween(
    { day: span.startDay, minute: start },
    { day: span.endDay, minute: start + DEFAULT_LENGTH_MINUTES },
  )
}

function repairSpan(span: TimedSpan): TimedSpan {
  const isUsable = isMinute(span.endMinute) && lengthOf(span) >= MIN_LENGTH_MINUTES
  return isUsable ? span : timedSpan(span.startDay, span.startMinute)
}

function isMinute(value: number): boolean {
  return Number.isInteger(value) && value >= 0 && value < MINUTES_PER_DAY
}
