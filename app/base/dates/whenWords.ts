import { monthKeyOfDay } from '@fendles/core/dates/dayKeys'
import { MINUTES_PER_DAY } from '@fendles/core/dates/dayMinutes'
import {
  ALL_DAY_WORDS,
  clockRangeWords,
  clockWords,
  dayDateLabel,
  dayValueWords,
  spokenDayWords,
  weekdayNumberWords,
} from '@fendles/core/dates/dayWording'
import { isDayKey } from '@fendles/core/dates/zones'
import { remainder } from '@fendles/core/values/remainder'
import { twoDigits } from '@fendles/core/values/twoDigits'
import { isWholeDay, lastDayOf, type TimedSpan, type WhenSpan } from './whenSpan'

const RANGE_DASH = '–'

// Stands in for a today that can't be read, so that days are worded in full.
const LONG_AGO = '0001-01-01'

/** A minute outside the day counts on into the next or the previous one. */
export function minuteClockWords(minute: number): string {
  return clockWords(clockTime(minute)) ?? ''
}

export function minuteRangeWords(startMinute: number, endMinute: number | null = null): string {
  const end = endMinute === null ? null : clockTime(endMinute)
  return clockRangeWords(clockTime(startMinute), end) ?? ''
}

/** As short as a day can be told from today: "Today", "Fri 3", "Mon 3 Jun". */
export function chipDayWords(day: string, today: string): string {
  if (!isDayKey(day)) return day
  if (day === today) return 'Today'
  return monthKeyOfDay(day) === monthKeyOfDay(readableToday(today))
    ? (weekdayNumberWords({ key: day, time: null }) ?? day)
    : shortDayWords(day, today)
}

export function shortDayWords(day: string, today: string): string {
  return dayValueWords({ key: day, time: null }, readableToday(today), day)
}

export function longDayWords(day: string, today: string): string {
  return spokenDayWords(day, readableToday(today)) ?? day
}

function oneDay(span: WhenSpan): boolean {
  return lastDayOf(span) === span.startDay
}

export function chipWords(span: WhenSpan, today: string): string {
  const start = chipDayWords(span.startDay, today)
  const end = chipDayWords(span.endDay, today)
  if (isWholeDay(span)) return oneDay(span) ? start : range(start, end)
  const { startMinute, endMinute } = span
  return oneDay(span)
    ? `${start}, ${hoursOfOneDay(span)}`
    : range(`${start}, ${minuteClockWords(startMinute)}`, `${end}, ${minuteClockWords(endMinute)}`)
}

export function timeRowWords(span: WhenSpan, today: string, openEnded = false): string {
  if (isWholeDay(span)) return ALL_DAY_WORDS
  const { startMinute, endDay, endMinute } = span
  const start = minuteClockWords(startMinute)
  if (openEnded) return start
  return oneDay(span)
    ? hoursOfOneDay(span)
    : range(start, `${chipDayWords(endDay, today)}, ${minuteClockWords(endMinute)}`)
}

export function dayRowValue(span: WhenSpan, today: string): string {
  const start = shortDayWords(span.startDay, today)
  return oneDay(span) ? start : range(start, shortDayWords(span.endDay, today))
}

export function pageLineWords(span: WhenSpan, today: string, openEnded = false): string {
  const start = longDayWords(span.startDay, today)
  const end = longDayWords(span.endDay, today)
  if (isWholeDay(span)) {
    const days = oneDay(span) ? start : range(firstOfDays(span, start), end)
    return `${days} · ${ALL_DAY_WORDS}`
  }
  const { startMinute, endMinute } = span
  if (openEnded) return `${start} · ${minuteClockWords(startMinute)}`
  return oneDay(span)
    ? `${start} · ${hoursOfOneDay(span)}`
    : range(`${start}, ${minuteClockWords(startMinute)}`, `${end}, ${minuteClockWords(endMinute)}`)
}

/** From midnight to midnight the clock shows the same twice, which is no reason to leave out the end. */
function hoursOfOneDay({ startMinute, endMinute }: TimedSpan): string {
  const start = minuteClockWords(startMinute)
  return startMinute === endMinute
    ? `${start}${RANGE_DASH}${start}`
    : minuteRangeWords(startMinute, endMinute)
}

/** The page line for reading aloud. */
export function spokenSpan(span: WhenSpan, today: string, openEnded = false): string {
  return pageLineWords(span, today, openEnded)
    .replace(/\s*–\s*/g, ' to ')
    .replaceAll(' · ', ', ')
}

/** "Friday 3 – Sunday 5 May" names a month only once. */
function firstOfDays({ startDay, endDay }: WhenSpan, words: string): string {
  const isOneMonth = monthKeyOfDay(startDay) === monthKeyOfDay(endDay)
  return isOneMonth ? dayDateLabel(startDay).split(' ', 2).join(' ') : words
}

function range(start: string, end: string): string {
  return `${start} ${RANGE_DASH} ${end}`
}

function readableToday(today: string): string {
  return isDayKey(today) ? today : LONG_AGO
}

/** "17:00" */
export function clockTime(minute: number): string {
  const wrapped = remainder(Math.trunc(minute), MINUTES_PER_DAY)
  return `${twoDigits(Math.floor(wrapped / 60))}:${twoDigits(wrapped % 60)}`
}
