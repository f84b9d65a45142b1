import { compareTexts } from '../../values/compareTexts'
import { type LivedDay, livedDayOf } from '../livedDay'
import type { TaskRow } from '../taskRow'

export type DatedTask = { task: TaskRow; day: LivedDay }

/** Tasks that the person hasn't put in order come last, oldest first. */
export function byPersonsOrder(a: TaskRow, b: TaskRow): number {
  return byKey(listKey(a), listKey(b)) || olderFirst(a, b)
}

export function byPersonsOrderThenDay(a: DatedTask, b: DatedTask): number {
  return byKey(listKey(a.task), listKey(b.task)) || byDayThenMade(a, b)
}

export function byDayThenMade(a: DatedTask, b: DatedTask): number {
  return a.day.order - b.day.order || olderFirst(a.task, b.task)
}

export function sortByLivedDay(tasks: readonly TaskRow[], zone: string): TaskRow[] {
  return tasks
    .map((task) => ({
      task,
      order: livedDayOf(task, zone)?.order ?? Number.MAX_VALUE,
      made: madeAt(task),
    }))
    .sort((a, b) => a.order - b.order || a.made - b.made || byOrderInNote(a.task, b.task))
    .map(({ task }) => task)
}

export function byKey(a: string | null, b: string | null): number {
  if (a === b) return 0
  if (a === null) return 1
  return b === null ? -1 : compareTexts(a, b)
}

export function madeAt({ createdAt }: Pick<TaskRow, 'createdAt'>): number {
  return Date.parse(createdAt) || 0
}

function olderFirst(a: TaskRow, b: TaskRow): number {
  return madeAt(a) - madeAt(b) || byOrderInNote(a, b)
}

/** For tasks created at the same time, such as all checklist lines of a new note. */
export function byOrderInNote(a: TaskRow, b: TaskRow): number {
  return (a.anchorStart ?? 0) - (b.anchorStart ?? 0) || compareTexts(a.id, b.id)
}

/**
 * The key for the person's own order. Null for a task with a due time, which is sorted by that time
 * instead. A subtask's `sortKey` isn't used, because it only orders the lines of its checklist.
 */
function listKey({ dueTime, listSortKey, sortKey, parentTaskId }: TaskRow): string | null {
  if (dueTime !== null) return null
  return listSortKey ?? (parentTaskId === null ? sortKey : null)
}
