import { instantOfDayMinute } from '../dayMinutes'
import { readDatePhrases } from './readDatePhrases'

/** Words of a text that say when, and the instant that they mean. */
export type DateHighlight = {
  start: number
  end: number
  text: string
  date: Date
  hasTime: boolean
  /** Otherwise `date` is only the next time that the clock shows it. */
  hasDay: boolean
}

const NOON = 720

/** The date phrases that a person would want lit in what they typed. */
export function detectDateSpans(
  text: string,
  now: Date,
  zone: string,
  dayFirst?: boolean,
): DateHighlight[] {
  return readDatePhrases(text, { now, zone, dayFirst }).map(({ start, end, from, hasDay }) => ({
    start,
    end,
    text: text.slice(start, end),
    // At noon a day without a time is the same day in the zones around.
    date: new Date(instantOfDayMinute({ day: from.day, minute: from.minute ?? NOON }, zone)),
    hasTime: from.minute !== null,
    hasDay,
  }))
}
