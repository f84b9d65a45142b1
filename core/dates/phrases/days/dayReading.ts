import type { PartOfDay } from '../times/usualHours'
import type { Groups } from '../wordPattern'

/** The days that words name, from the first to the last. */
export type NamedDays = {
  first: string
  last: string
  part?: PartOfDay
  /** Only its name tells the day: the next week has another one. */
  isWeekday?: boolean
  /** For "in 2 hours", which is a moment and not just a day. */
  minutesFromNow?: number
}

/**
 * Words and the days that they mean: null when they look like a date and are none, undefined
 * when a shorter reading may still find one in them.
 */
export type DayReading = [
  words: string,
  meaning: (words: Groups, today: string) => NamedDays | string | null | undefined,
]
