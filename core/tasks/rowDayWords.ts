import { comingDayWords, type DayValue, dayKeyWords } from '../dates/dayWords'
import { isOverdue } from './taskDay'

/** Words at the right end of a task's row. */
export type RowWords = { text: string; tone: 'late' | 'quiet' }

/** The day of an open task. A late one needs no time any more. */
export function rowDayWords(day: DayValue, todayKey: string): RowWords | null {
  const isLate = isOverdue({ dueOn: day.key }, todayKey)
  const text = isLate ? dayKeyWords(day.key, todayKey) : comingDayWords(day, todayKey)
  return text === null ? null : { text, tone: isLate ? 'late' : 'quiet' }
}
