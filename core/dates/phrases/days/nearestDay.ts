import { dayNumberOf } from '../../dayKeys'
import type { DateHabits } from './dayReading'

const NEAR_DAYS = 60
const JUST_PAST_DAYS = 31

/**
 * Chooses the year or month for a date without one. Usually this is the next such day. If that is more than two
 * months away and the last one was within 31 days, the last one is meant, because people also write down what has
 * just happened: "Dentist Tue 9th", a day later. Plans are always in the future.
 */
export function nearestDay(
  days: readonly string[],
  today: string,
  { plans }: DateHabits,
): string | null {
  const next = days.find((day) => day >= today) ?? null
  if (next !== null && (plans || isNear(next, today))) return next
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
