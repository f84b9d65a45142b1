import { DAY_MS } from '../../dates/zones'
import { dayNumber } from './dayNumbers'
import type { SeriesFrame } from './seriesFrame'
import { floorDay } from './wallTime'

/**
 * Identifies an occurrence by its distance from the first one: whole months for monthly and yearly
 * rules, and the remaining time in milliseconds. Moving the whole series doesn't change this
 * distance. A `wall` is a local time as a number.
 */
export type SeriesPosition = { months: number; rest: number }

type First = Pick<SeriesFrame, 'startWall'>

export function positionInSeries(
  wall: number,
  { startWall }: First,
  repeatRule: string | null,
): SeriesPosition {
  const countsMonths = /FREQ=(MONTHLY|YEARLY)/i.test(repeatRule ?? '')
  const months = countsMonths ? monthOf(wall) - monthOf(startWall) : 0
  return { months, rest: wall - monthsLater(startWall, months) }
}

export function wallAtPosition({ months, rest }: SeriesPosition, { startWall }: First): number {
  return monthsLater(startWall, months) + rest
}

/** The same day of a later month, or its last day if that month is shorter. */
export function monthsLater(wall: number, months: number): number {
  if (months === 0) return wall
  const date = new Date(wall)
  const [year, month] = [date.getUTCFullYear(), date.getUTCMonth() + months]
  const lastDay = dayNumber(year, month + 1, 0)
  const day = Math.min(dayNumber(year, month, date.getUTCDate()), lastDay)
  return day * DAY_MS + wall - floorDay(wall)
}

function monthOf(wall: number): number {
  const date = new Date(wall)
  return date.getUTCFullYear() * 12 + date.getUTCMonth()
}
