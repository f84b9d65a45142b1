import { clockWording, comingDayWording, type DayValue, dayKeyWording } from '../dates/dayWording'
import { isOverdue } from './taskDay'

/** Text at the right end of a task's row. */
export type RowWording = { text: string; tone: 'overdue' | 'quiet' }

/** Overdue tasks don't show a time. */
export function rowDayWording(day: DayValue, todayKey: string): RowWording | null {
  const overdue = isOverdue({ dueOn: day.key }, todayKey)
  const text = overdue ? dayKeyWording(day.key, todayKey) : comingDayWording(day, todayKey)
  return text === null ? null : { text, tone: overdue ? 'overdue' : 'quiet' }
}

/** For rows below a heading that already names the day. */
export function rowTimeWording({ time }: Pick<DayValue, 'time'>): RowWording | null {
  const text = time && clockWording(time)
  return text ? { text, tone: 'quiet' } : null
}
