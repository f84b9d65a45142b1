import { isDayKey } from '@fendles/core/dates/dayKeys'
import type { LocalDay } from '@fendles/core/tasks/taskDay'

type DayDraft = { day: string; time: string | null }

/** What the sheet preselects. A past or missing due date becomes today, but the time stays. */
export function draftFor({ dueOn, dueTime }: LocalDay, today: string): DayDraft {
  const isToCome = dueOn !== null && isDayKey(dueOn) && dueOn >= today
  return { day: isToCome ? dueOn : today, time: dueTime }
}
