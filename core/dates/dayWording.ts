import { at } from '../values/at'
import { remainder } from '../values/remainder'
import { twoDigits } from '../values/twoDigits'
import {
  dayNumberOf,
  isDayKey,
  monthIndexOf,
  monthKeyOfDay,
  startOfDay,
  yearOfMonth,
} from './dayKeys'
import { dayMinuteAt, instantOfDayMinute } from './dayMinutes'
import { dayDiffInZone, dayKeyInZone, hourMinuteInZone } from './zones'

export const WEEKDAY_LETTERS = ['M', 'T', 'W', 'T', 'F', 'S', 'S']
export const ALL_DAY_WORDING = 'all day'

const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday']
const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
]

/** A day key with an optional 24-hour time. */
export type DayValue = { key: string; time: string | null }

/** Turns "15:30" into "3:30pm". */
export function clockWording(time: string): string | null {
  const clock = readClock(time)
  return clock && clock.digits + clock.suffix
}

export function clockUntilWording(time: string): string | null {
  const wording = clockWording(time)
  return wording && `until ${wording}`
}

/** "3–5:30pm", "11am–1pm". Only the start if there is no end. */
export function clockRangeWording(start: string, end: string | null): string | null {
  const from = readClock(start)
  if (!from || end === null || end === start) return clockWording(start)
  const to = readClock(end)
  if (!to) return null
  const firstSuffix = from.suffix === to.suffix ? '' : from.suffix
  return `${from.digits}${firstSuffix}–${to.digits}${to.suffix}`
}

/** The clock time of an instant: "3:30pm". */
export function clockToken(instant: string | Date, zone: string): string {
  const { hour, minute } = hourMinuteInZone(instant, zone)
  const { digits, suffix } = clockOf(hour, minute)
  return digits + suffix
}

/** "3:30pm". Null at midnight, which means "no time", or at 1am if the clocks skip midnight. */
export function timeWording(instant: string, zone: string): string | null {
  if (!isTime(instant)) return null
  const time = dayMinuteAt(instant, zone)
  const isDayStart = instantOfDayMinute(time, zone) === startOfDay(time.day, zone)
  return isDayStart ? null : clockToken(instant, zone)
}

/** "Wed" up to six days away, otherwise "4 Dec". */
export function dayWording(instant: string, now: Date, zone: string): string | null {
  return isTime(instant) && isTime(now)
    ? dayKeyWording(dayKeyInZone(instant, zone), dayKeyInZone(now, zone))
    : null
}

/** Like `dayWording`. `weekday` adds the weekday to dates: "Fri 4 Dec". */
export function dayKeyWording(key: string, todayKey: string, weekday = false): string | null {
  const distance = daysFromTodayKey(key, todayKey)
  if (distance === null) return null
  const day = readDay(key)
  if (Math.abs(distance) <= 6) return day.shortWeekday
  const date = `${day.number} ${day.shortMonth}${otherYear(key, todayKey)}`
  return weekday ? `${day.shortWeekday} ${date}` : date
}

export function daysFromTodayKey(key: string, todayKey: string): number | null {
  return isDayKey(key) && isDayKey(todayKey) ? dayNumberOf(key) - dayNumberOf(todayKey) : null
}

export function doneWording(doneAt: string | null, now: Date, zone: string): string {
  const wording = doneAt && dayWording(doneAt, now, zone)
  if (!doneAt || !wording) return 'Done'
  return dayDiffInZone(now, doneAt, zone) === 0 ? 'Done today' : `Done ${wording}`
}

/** "Wed 12", with the time if there is one: "Wed 12 · 3pm". */
export function weekdayNumberWording({ key, time }: DayValue): string | null {
  if (!isDayKey(key)) return null
  const { shortWeekday, number } = readDay(key)
  return withTime(`${shortWeekday} ${number}`, time)
}

/** For today and later: "Today", "Tomorrow", "Wed 12", or "Wed 12 Mar" in another month. */
export function comingDayWording({ key, time }: DayValue, todayKey: string): string | null {
  const distance = daysFromTodayKey(key, todayKey)
  if (distance === null) return null
  if (distance === 0) return withTime('Today', time)
  if (distance === 1) return withTime('Tomorrow', time)
  const { shortWeekday, number, shortMonth } = readDay(key)
  const isThisMonth = monthKeyOfDay(key) === monthKeyOfDay(todayKey)
  const month = isThisMonth ? '' : ` ${shortMonth}${otherYear(key, todayKey)}`
  return withTime(`${shortWeekday} ${number}${month}`, time)
}

/** "Wed 12 Mar", with the time if there is one. */
export function dayValueWording(value: DayValue | null, todayKey: string, empty = '—'): string {
  if (!value || !isDayKey(value.key) || !isDayKey(todayKey)) return empty
  const { shortWeekday, number, shortMonth } = readDay(value.key)
  const date = `${shortWeekday} ${number} ${shortMonth}${otherYear(value.key, todayKey)}`
  return withTime(date, value.time)
}

export function spokenDayWording(key: string, todayKey: string): string | null {
  if (!isDayKey(key) || !isDayKey(todayKey)) return null
  return dayDateLabel(key) + otherYear(key, todayKey)
}

/** "Wednesday 12 March" */
export function dayDateLabel(key: string): string {
  const { weekday, number, month } = readDay(key)
  return `${weekday} ${number} ${month}`
}

/** "Tuesday, Mar 5", or "Tue, Mar 5" if there is little room. */
export function mastheadHeadline(
  moment: string | Date,
  zone: string,
  { short = false } = {},
): string {
  const { weekday, shortWeekday, shortMonth, number } = readDay(dayKeyInZone(moment, zone))
  return `${short ? shortWeekday : weekday}, ${shortMonth} ${number}`
}

/** "4 Dec", with the year if it isn't the current one. */
export function dayMonthToken(instant: string | Date, now: Date, zone: string): string {
  const key = dayKeyInZone(instant, zone)
  const { number, shortMonth } = readDay(key)
  return `${number} ${shortMonth}${otherYear(key, dayKeyInZone(now, zone))}`
}

/** When a note was saved or changed: "today", "yesterday" or "4 Dec". */
export function capturedToken(instant: string | null, now: Date, zone: string): string | null {
  if (!instant || !isTime(instant)) return null
  const distance = dayDiffInZone(now, instant, zone)
  if (distance === 0) return 'today'
  return distance === -1 ? 'yesterday' : dayMonthToken(instant, now, zone)
}

export function monthName(monthKey: string): string {
  return at(MONTHS, monthIndexOf(monthKey))
}

export function monthAbbrev(monthKey: string): string {
  return monthName(monthKey).slice(0, 3).toUpperCase()
}

/** "WED" */
export function weekdayAbbrev(key: string): string {
  return readDay(key).shortWeekday.toUpperCase()
}

function withTime(wording: string, time: string | null): string {
  const clock = time && clockWording(time)
  return clock ? `${wording} · ${clock}` : wording
}

function otherYear(key: string, todayKey: string): string {
  const year = yearOfMonth(key)
  return year === yearOfMonth(todayKey) ? '' : ` ${year}`
}

function readDay(key: string) {
  // Day 0, 1 January 1970, was a Thursday.
  const weekday = at(WEEKDAYS, remainder(dayNumberOf(key) + 4, 7))
  const month = monthName(key)
  return {
    weekday,
    shortWeekday: weekday.slice(0, 3),
    number: Number(key.slice(8, 10)),
    month,
    shortMonth: month.slice(0, 3),
  }
}

function readClock(time: string) {
  const [, hour, minute] = /^([01]\d|2[0-3]):([0-5]\d)$/.exec(time) ?? []
  return hour && minute ? clockOf(Number(hour), Number(minute)) : null
}

function clockOf(hour: number, minute: number): { digits: string; suffix: 'am' | 'pm' } {
  const minutes = minute === 0 ? '' : `:${twoDigits(minute)}`
  return { digits: `${hour % 12 || 12}${minutes}`, suffix: hour < 12 ? 'am' : 'pm' }
}

function isTime(value: string | Date): boolean {
  return !Number.isNaN(new Date(value).getTime())
}
