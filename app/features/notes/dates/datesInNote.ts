import { type DateHighlight, detectDateSpans } from '@fendles/core/dates/phrases/detectDateSpans'
import { writesDayFirst } from '@fendles/core/dates/writesDayFirst'

const dayFirst = writesDayFirst()

/** Reading more than that would hold up a phone as the note opens. */
const LONGEST_NOTE = 100_000

type At = { now: number; zone: string }

export function datesInNote(content: string, { now, zone }: At): DateHighlight[] {
  return content.length > LONGEST_NOTE
    ? []
    : detectDateSpans(content, new Date(now), zone, dayFirst)
}
