import type { TaskOnDay } from '@fendles/core/tasks/countDay'
import { orderBy } from '@fendles/core/tasks/lists/taskOrder'
import { compareNames } from '@fendles/core/values/compareNames'
import { compareTexts } from '@fendles/core/values/compareTexts'

// Every view of the calendar has the tasks of a day in the same order.

/** Late ones first, the oldest day before the others; then by time, and last those without one. */
export function byUrgency(a: TaskOnDay, b: TaskOnDay): number {
  if (a.isLate !== b.isLate) return a.isLate ? -1 : 1
  return (
    compareTexts(a.dueOn, b.dueOn) ||
    compareTexts(a.dueTime ?? '~', b.dueTime ?? '~') ||
    byPersonsOrder(a, b)
  )
}

const byPersonsOrder = orderBy<TaskOnDay>(
  ({ task }) => task,
  () => 0,
)

/** Those whose time isn't known last. */
export function byDoneTime({ task: a }: TaskOnDay, { task: b }: TaskOnDay): number {
  return (
    compareTexts(a.stateAt ?? '~', b.stateAt ?? '~') ||
    compareNames(a.text, b.text) ||
    compareTexts(a.id, b.id)
  )
}
