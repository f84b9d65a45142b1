import { isDayKey } from '@fendles/core/dates/zones'
import type { LocalDay } from '@fendles/core/tasks/taskDay'

/** A due date that is being chosen. */
type DayDraft = { day: string; time: string | null }

/** The initial selection. A date in the past isn't preselected. */
export function draftFor({ dueOn, dueTime }: LocalDay, today: string): DayDraft {
  return dueOn !== null && isDayKey(dueOn) && dueOn >= today
    ? { day: dueOn, time: dueTime }
    : { day: today, time: null }
}
