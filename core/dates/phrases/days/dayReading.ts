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

/** What a person means by dates that can be read in two ways. */
export type DateHabits = {
  /** "5/1" is 5 January where people write the day first. */
  dayFirst?: boolean
  /** In what is planned, "12 December" is never one that has just been. */
  plans?: boolean
}

/**
 * Words and the days that they mean: null when they look like a date and are none, undefined
 * when a shorter reading may still find one in them.
 */
export type DayReading = [
  words: string,
  meaning: (
    words: Groups,
    today: string,
    habits: DateHabits,
  ) => NamedDays | string | null | undefined,
]
