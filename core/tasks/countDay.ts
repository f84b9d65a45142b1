import { groupBy } from '../values/groupBy'
import { doneTaskDay } from './dayWindow'
import { livedDayOf } from './livedDay'
import { isOverdue } from './taskDay'
import type { TaskRow } from './taskRow'

/** Where a calendar shows a task. */
type CountDay = {
  day: string
  /** The time at which it is due, of a task with a day. */
  dueTime: string | null
  /** The day it is due; for a done task without one, the day it was done. */
  dueOn: string
  isLate: boolean
}

type TaskFields = Pick<
  TaskRow,
  'state' | 'stateAt' | 'dueOn' | 'dueTime' | 'dueZone' | 'parentTaskId'
>

/**
 * An open task counts on its day, and on today once that has passed; a done one on the day it was
 * done. Null for a task that stands on no day.
 */
export function taskCountDay(task: TaskFields, todayKey: string, zone: string): CountDay | null {
  const due = livedDayOf(task, zone)
  if (task.state === 'done') {
    const day = doneTaskDay(task, zone)
    if (day === null) return null
    return { day, dueOn: due?.key ?? day, dueTime: due?.time ?? null, isLate: false }
  }
  if (due === null) return null
  const isLate = isOverdue({ dueOn: due.key }, todayKey)
  return { day: isLate ? todayKey : due.key, dueOn: due.key, dueTime: due.time, isLate }
}

export type TaskOnDay<Task = TaskRow> = CountDay & { task: Task }

/** The tasks of several reads by the day on which each counts. One that two reads gave counts once. */
export function tasksByCountDay<Task extends TaskFields & Pick<TaskRow, 'id'>>(
  tasks: readonly Task[],
  todayKey: string,
  zone: string,
): Map<string, TaskOnDay<Task>[]> {
  const byId = new Map(tasks.map((task) => [task.id, task]))
  const counted = [...byId.values()].flatMap((task) => {
    const count = taskCountDay(task, todayKey, zone)
    return count ? [{ ...count, task }] : []
  })
  return groupBy(counted, ({ day }) => day)
}
