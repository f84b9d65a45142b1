/*
 * Sorts tasks into overdue, today, upcoming and undated by comparing the day they fall on in the
 * given zone with today there. The lists are built from these classes, and a single task can be
 * matched to its list in the same way.
 */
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
    // The result of `dayRelation` is used directly as the name of the class. Subtasks with a day
    // are kept even if their task is open; only undated ones can be dropped.
    if (day) classes[dayRelation(day, todayKey)].push({ task, day })
    else if (!isShownBelowParent(task)) classes.undated.push(task)
  }
  return classes
}

export function listOfTaskDay(task: DueFields, now: Instant, zone: string): TaskListId {
  const day = livedDayOf(task, zone)
  if (!day) return 'noDate'
  // Overdue tasks belong to the Today list, so only upcoming ones are told apart here.
  return dayRelation(day, dayKeyInZone(now, zone)) === 'upcoming' ? 'upcoming' : 'today'
}

/** Lists show the subtasks of an open task below it, so undated ones don't need a separate row. */
function isShownBelowParent({ parentTaskId, parentDone }: TaskRow): boolean {
  return parentTaskId !== null && !parentDone
}
