import { groupBy } from '../values/groupBy'
import { doneTaskDay } from './dayWindow'
import { livedDayOf } from './livedDay'
import { isOverdue } from './taskDay'
import type { TaskRow } from './taskRow'

type CalendarDay = {
  day: string
  dueTime: string | null
  /** The due date. For a completed task without one, the day it was completed. */
  dueOn: string
  isOverdue: boolean
}

type TaskFields = Pick<
  TaskRow,
  'state' | 'stateAt' | 'dueOn' | 'dueTime' | 'dueZone' | 'parentTaskId'
>

/**
 * Open tasks are shown on their due date, and overdue ones today. Completed tasks are shown on the day they were
 * completed. Null if the task has no day.
 */
export function calendarDayOfTask(
  task: TaskFields,
  todayKey: string,
  zone: string,
): CalendarDay | null {
  const due = livedDayOf(task, zone)
  if (task.state === 'done') {
    const day = doneTaskDay(task, zone)
    if (day === null) return null
    return { day, dueOn: due?.key ?? day, dueTime: due?.time ?? null, isOverdue: false }
  }
  if (due === null) return null
  const overdue = isOverdue({ dueOn: due.key }, todayKey)
  return {
    day: overdue ? todayKey : due.key,
    dueOn: due.key,
    dueTime: due.time,
    isOverdue: overdue,
  }
}

export type TaskOnDay<Task = TaskRow> = CalendarDay & { task: Task }

/** Groups tasks by the day on which the calendar shows them. Ignores duplicates in `tasks`. */
export function tasksByCalendarDay<Task extends TaskFields & Pick<TaskRow, 'id'>>(
  tasks: readonly Task[],
  todayKey: string,
  zone: string,
): Map<string, TaskOnDay<Task>[]> {
  const byId = new Map(tasks.map((task) => [task.id, task]))
  const tasksOnDays = [...byId.values()].flatMap((task) => {
    const calendarDay = calendarDayOfTask(task, todayKey, zone)
    return calendarDay ? [{ ...calendarDay, task }] : []
  })
  return groupBy(tasksOnDays, ({ day }) => day)
}
