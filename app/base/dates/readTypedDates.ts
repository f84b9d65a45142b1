import { type ReadingContext, readDatePhrases } from '@fendles/core/dates/phrases/readDatePhrases'
import { writesDayFirst } from '@fendles/core/dates/writesDayFirst'

const dayFirst = writesDayFirst()

export function readTypedDates(line: string, context: Omit<ReadingContext, 'dayFirst' | 'isPlan'>) {
  return readDatePhrases(line, { ...context, dayFirst, isPlan: true })
}
