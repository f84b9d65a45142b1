import { clockWording } from '@fendles/core/dates/dayWording'
import { twoDigits } from '@fendles/core/values/twoDigits'

const MORNING = [5, 6, 7, 8, 9, 10, 11, 12]

/** Includes the current setting, even if it isn't one of the usual hours. */
export function morningHourChoices(current: number): number[] {
  return MORNING.includes(current) ? MORNING : [...MORNING, current].sort((a, b) => a - b)
}

export function hourWording(hour: number): string {
  return clockWording(`${twoDigits(hour)}:00`) ?? String(hour)
}
