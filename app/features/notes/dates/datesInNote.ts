import { type DateHighlight, detectDateSpans } from '@fendles/core/dates/phrases/detectDateSpans'
import { writesDayFirst } from '@fendles/core/dates/writesDayFirst'

const dayFirst = writesDayFirst()

/** Reading more than that would hold up a phone as the note opens. */
const MAX_NOTE_LENGTH = 100_000

type Written = { content: string; editedAt: string }

/** "Thursday" is the one after somebody wrote it, however much later the note is read. */
export function datesInNote({ content, editedAt }: Written, zone: string): DateHighlight[] {
  return content.length > MAX_NOTE_LENGTH
    ? []
    : detectDateSpans(content, new Date(editedAt), zone, dayFirst)
}
