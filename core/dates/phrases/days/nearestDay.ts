import { dayNumberOf } from '../../dayKeys'
import type { DateHabits } from './dayReading'

const NEAR_DAYS = 60
const JUST_PAST_DAYS = 31

/**
 * The one rule for dates without a year or month: the next such day. Only when that is more than
 * two months away and there was one in the last 31 days, that one is meant, for people also write
 * down what has just been: "Dentist Tue 9th", a day later. What is planned is still to come.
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
