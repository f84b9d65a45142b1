import { DAY_MS, instantToWall, wallToInstant } from '../../dates/zones'
import { type EventTimes, timesOf } from '../eventTimes'
import type { Series } from './expandSeries'
import { monthsLater, positionInSeries } from './positionInSeries'
import { floorDay, instantKeyToMs, utcText } from './wallTime'

const MINUTE_MS = 60_000

export type SeriesMoveRefusal = 'repeat_has_dates' | 'repeat_has_end' | 'repeat_has_own_days'

/**
 * The new times of a whole series after one of its occurrences moved from `before` to `after`. Null
 * if the series would begin on a day that doesn't exist, such as 31 February. The time zone stays,
 * unless a timed series becomes all-day or the other way round. A `wall` is a local time as a number.
 */
export function shiftedSeriesTimes(
  series: Omit<Series, 'id'>,
  before: EventTimes,
  after: EventTimes,
): EventTimes | null {
  const { allDay } = after
  const timezone = allDay === series.allDay ? series.timezone : after.timezone
  const start = readInstant(series.startsAt)
  const oldInstant = readInstant(before.startsAt)
  const newInstant = readInstant(after.startsAt)
  if (start === null || oldInstant === null || newInstant === null) return timesOf(series)
  const oldWall = instantToWall(oldInstant, before.allDay ? before.timezone : series.timezone)
  const newZone = allDay ? (after.timezone ?? timezone) : timezone
  const newWall = instantToWall(newInstant, newZone)
  const dayShift = floorDay(newWall) - floorDay(oldWall)
  const clock = allDay ? 0 : Math.floor((newWall - floorDay(newWall)) / MINUTE_MS) * MINUTE_MS
  const startWall = instantToWall(start, series.timezone)
  const { months } = positionInSeries(oldWall, { startWall }, series.repeatRule)
  const newFirstDay = movedFirstDay(floorDay(startWall), { months, dayShift })
  if (newFirstDay === null) return null
  const newStartWall = newFirstDay + clock
  const newStart = wallToInstant(newStartWall, timezone)
  const newEnd = readInstant(after.endsAt)
  const times = { startsAt: utcText(newStart), allDay, timezone }
  if (newEnd === null) return { ...times, endsAt: null }
  if (!allDay) return { ...times, endsAt: utcText(newStart + newEnd - newInstant) }
  const length = Math.max(1, Math.round((instantToWall(newEnd, newZone) - newWall) / DAY_MS))
  return { ...times, endsAt: utcText(wallToInstant(newStartWall + length * DAY_MS, timezone)) }
}

/**
 * Months differ in length: if the occurrence on 30 April moves to 1 May, a monthly series that
 * starts on 30 January moves to 1 February, not to 31 January.
 */
function movedFirstDay(
  firstDay: number,
  { months, dayShift }: { months: number; dayShift: number },
): number | null {
  if (dayShift === 0) return firstDay
  const newDay = monthsLater(firstDay, months) + dayShift
  const newFirstDay = monthsLater(newDay, -months)
  return monthsLater(newFirstDay, months) === newDay ? newFirstDay : null
}

/** Why a whole series can't be moved: its rule contains dates, an end or fixed days, which wouldn't move with it. */
export function seriesMoveRefusal(
  series: Omit<Series, 'id'>,
  newTimes: EventTimes,
): SeriesMoveRefusal | null {
  const { startsAt, allDay, timezone, repeatRule } = series
  const text = repeatRule ?? ''
  const start = readInstant(startsAt)
  const newStart = readInstant(newTimes.startsAt)
  const staysPut =
    start === newStart && allDay === newTimes.allDay && timezone === newTimes.timezone
  if (staysPut) return null
  if (/^\s*(EXDATE|RDATE)/im.test(text)) return 'repeat_has_dates'
  if (/(^|[;:])UNTIL=/im.test(text)) return 'repeat_has_end'
  const hasOwnDays = /(^|[;:])BY(DAY|MONTHDAY|YEARDAY|MONTH|WEEKNO|SETPOS)=/im.test(text)
  if (!hasOwnDays || start === null || newStart === null) return null
  const day = floorDay(instantToWall(start, timezone))
  const newDay = floorDay(instantToWall(newStart, newTimes.timezone))
  return day === newDay ? null : 'repeat_has_own_days'
}

function readInstant(text: string | null): number | null {
  return text === null ? null : instantKeyToMs(text)
}
