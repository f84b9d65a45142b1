import { dayKeyInZone, type Instant } from '../../dates/zones'
import { type DueFields, dayRelation, livedDayOf } from '../livedDay'
import type { TaskRow } from '../taskRow'
import type { DatedTask } from './taskOrder'

export type TaskClasses = {
  overdue: DatedTask[]
  today: DatedTask[]
  upcoming: DatedTask[]
  undated: TaskRow[]
}

export type TaskListId = 'today' | 'upcoming' | 'noDate'

export function classifyTasks(tasks: readonly TaskRow[], now: Instant, zone: string): TaskClasses {
  const todayKey = dayKeyInZone(now, zone)
  const classes: TaskClasses = { overdue: [], today: [], upcoming: [], undated: [] }
  for (const task of tasks) {
    const day = livedDayOf(task, zone)
    if (day) classes[dayRelation(day, todayKey)].push({ task, day })
    else if (!showsUnderItsTask(task)) classes.undated.push(task)
  }
  return classes
}

/** The list on which a task with these due fields appears. */
export function listOfTaskDay(task: DueFields, now: Instant, zone: string): TaskListId {
  const day = livedDayOf(task, zone)
  if (!day) return 'noDate'
  return dayRelation(day, dayKeyInZone(now, zone)) === 'upcoming' ? 'upcoming' : 'today'
}

/** While its task is open, an undated subtask is shown below the task and needs no row of its own. */
function showsUnderItsTask({ parentTaskId, parentDone }: TaskRow): boolean {
  return parentTaskId !== null && !parentDone
}
