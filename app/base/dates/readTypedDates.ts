import { readDatePhrases } from '@fendles/core/dates/phrases/readDatePhrases'
import { writesDayFirst } from '@fendles/core/dates/writesDayFirst'

const dayFirst = writesDayFirst()

/** The words that say when, of a line that somebody types for a task or an event. */
export function readTypedDates(
  line: string,
  context: Omit<Parameters<typeof readDatePhrases>[1], 'dayFirst' | 'plans'>,
) {
  return readDatePhrases(line, { ...context, dayFirst, plans: true })
}
