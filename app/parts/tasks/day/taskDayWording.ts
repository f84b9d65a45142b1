import { clockWording, comingDayWording } from '@fendles/core/dates/dayWording'
import type { LocalDay } from '@fendles/core/tasks/taskDay'

/** "Tomorrow, 9am". Null for a task without a due date. */
export function taskDayWording({ dueOn, dueTime }: LocalDay, today: string): string | null {
  const day = dueOn && comingDayWording({ key: dueOn, time: null }, today)
  if (!day) return null
  const time = dueTime && clockWording(dueTime)
  return time ? `${day}, ${time}` : day
}
