import { clockWords, comingDayWords } from '@fendles/core/dates/dayWording'
import type { LocalDay } from '@fendles/core/tasks/taskDay'

/** "Tomorrow, 9am"; null for a task without a day. */
export function taskDayWords({ dueOn, dueTime }: LocalDay, today: string): string | null {
  const day = dueOn && comingDayWords({ key: dueOn, time: null }, today)
  if (!day) return null
  const time = dueTime && clockWords(dueTime)
  return time ? `${day}, ${time}` : day
}
