import { mondayOf, parseDayKey, shiftDay, weekdayColumn } from '../../dayKeys'
import { weekdayIndexOf } from '../datePatterns'

/** The next day with this name. On a Monday, "Monday" means today. */
export function comingWeekday(weekday = '', today: string): string {
  const day = shiftDay(mondayOf(today), weekdayIndexOf(weekday))
  return day < today ? shiftDay(day, 7) : day
}

export function weekdayOfNextWeek(weekday = '', today: string): string {
  return shiftDay(mondayOf(today), 7 + weekdayIndexOf(weekday))
}

export function isOnWeekday(day: string, weekday: string): boolean {
  return weekdayColumn(parseDayKey(day)) === weekdayIndexOf(weekday)
}
