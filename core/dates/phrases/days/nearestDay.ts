import { dayNumberOf } from '../../dayKeys'
import type { DateHabits } from './dayReading'

const NEAR_DAYS = 60
const JUST_PAST_DAYS = 31

/**
 * Chooses between the possible days of a date without a year or month, such as "9 May" or "Tue 9th". Prefers the next
 * one. If that is more than two months away, a day in the last 31 days is chosen instead, because people also write
 * down what has just happened. With `isPlan`, a coming day always wins.
 */
export function nearestDay(
  days: readonly string[],
  today: string,
  { isPlan, isPast }: DateHabits,
): string | null {
  if (isPast) return days.findLast((day) => day <= today) ?? null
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
