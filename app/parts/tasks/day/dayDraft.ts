import { isDayKey } from '@fendles/core/dates/zones'
import type { LocalDay } from '@fendles/core/tasks/taskDay'

type DayDraft = { day: string; time: string | null }

/** A due date in the past isn't preselected, but the task keeps its time. */
export function draftFor({ dueOn, dueTime }: LocalDay, today: string): DayDraft {
  const isToCome = dueOn !== null && isDayKey(dueOn) && dueOn >= today
  return { day: isToCome ? dueOn : today, time: dueTime }
}
