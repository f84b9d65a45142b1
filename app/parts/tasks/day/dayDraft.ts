import { isDayKey } from '@fendles/core/dates/zones'
import type { LocalDay } from '@fendles/core/tasks/taskDay'

/** A day being chosen, with or without a time. */
type DayDraft = { day: string; time: string | null }

/** What the choice begins with. A day that is past is no plan any more. */
export function draftFor({ dueOn, dueTime }: LocalDay, today: string): DayDraft {
  return dueOn !== null && isDayKey(dueOn) && dueOn >= today
    ? { day: dueOn, time: dueTime }
    : { day: today, time: null }
}
