import { dayNumberOf } from '../../dayKeys'
import type { DateHabits } from './dayReading'

const NEAR_DAYS = 60
const JUST_PAST_DAYS = 31

/**
 * Chooses the year or month for a date without one, such as "9 May". Usually the next possible day is meant. If that is
 * more than two months away, a day in the last 31 days is meant instead, because people also write down what has just
 * happened: "Dentist Tue 9th", a day later. With `isPlan`, a coming day always wins.
 */
export function nearestDay(
  days: readonly string[],
  today: string,
  { isPlan }: DateHabits,
): string | null {
  const next = days.find((day) => day >= today) ?? null
  if (next !== null && (isPlan || isNear(next, today))) return next
  const last = days.findLast((day) => day < today)
  const isJustPast = last !== undefined && daysBetween(last, today) <= JUST_PAST_DAYS
  return isJustPast ? last : next
}

export function isNear(day: string, today: string): boolean {
  return Math.abs(daysBetween(day, today)) <= NEAR_DAYS
}

function daysBetween(first: string, last: string): number {
  return dayNumberOf(last) - dayNumberOf(first)
}
