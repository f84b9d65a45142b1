import type { TaskOnDay } from '@fendles/core/tasks/calendarDay'
import { byPersonsOrder } from '@fendles/core/tasks/lists/taskOrder'
import { compareNames } from '@fendles/core/values/compareNames'
import { compareTexts } from '@fendles/core/values/compareTexts'

// All views of the calendar sort the tasks of a day with these functions.

/** Overdue tasks first, oldest first. Then by time, and tasks without a time last. */
export function byUrgency(a: TaskOnDay, b: TaskOnDay): number {
  if (a.isOverdue !== b.isOverdue) return a.isOverdue ? -1 : 1
  return (
    compareTexts(a.dueOn, b.dueOn) ||
    compareTexts(a.dueTime ?? '~', b.dueTime ?? '~') ||
    byPersonsOrder(a.task, b.task)
  )
}

/** Tasks completed at an unknown time are last. */
export function byDoneTime({ task: a }: TaskOnDay, { task: b }: TaskOnDay): number {
  return (
    compareTexts(a.stateAt ?? '~', b.stateAt ?? '~') ||
    compareNames(a.text, b.text) ||
    compareTexts(a.id, b.id)
  )
}
