import { type PackedRows, unpackRows } from '@fendles/client/reads/packedRead'
import {
  doneTasksRead,
  doneTodayRead,
  dueTasksRead,
  openChecklistsRead,
  packedDueTasksRead,
  packedOpenTasksRead,
  subtasksRead,
} from '@fendles/client/reads/tasks/taskReads'
import type { FendleId } from '@fendles/core/ids/recordId'
import { checklistsFromRead } from '@fendles/core/tasks/checklists/checklistLines'
import { type TaskReadRow, type TaskRow, taskRowFromRead } from '@fendles/core/tasks/taskRow'
import type { Moment } from '../../base/dates/useMoment'
import { cacheByRows } from '../../base/library/cacheByRows'
import { useLatest } from '../../base/library/useLatest'
import { type ReadResult, useRead } from '../../base/library/useRead'
import { useHeldWhileTicking } from './freshTicks'

// The data for lists of tasks. It doesn't change while the person is ticking tasks.

export function useOpenTasks(): ReadResult<TaskRow[]> {
  return useHeld(useRead(packedOpenTasksRead(), openTasksFromRead))
}

/** How many tasks to load first: more than fit on a screen. */
export const FIRST_TASKS = 50

/** Home loads these tasks too, so the Tasks tab opens immediately. */
export function useFirstDueTasks(now: Date, zone: string): ReadResult<TaskRow[]> {
  const read = dueTasksRead(now, zone, { limit: FIRST_TASKS })
  return useHeld(useRead(read, tasksFromRead))
}

/**
 * Open tasks due today or earlier, unsorted. Also returns tasks due in the next two days, because a due date in another
 * time zone can be today here. `calendarDayOfTask` returns the local day. Null reads nothing.
 */
export function useDueTasks(moment: Moment | null): ReadResult<TaskRow[]> {
  const read = useRead(moment && packedDueTasksRead(moment.now, moment.zone), dueTasksFromRead)
  return useHeld({ ...read, data: useLatest(read) })
}

/** Cached, so that the calendar opens faster: `readMonthAhead` has already unpacked these rows. */
export const dueTasksFromRead = cacheByRows((packed: PackedRows<TaskReadRow>[]): TaskRow[] =>
  unpackRows(packed).map(taskRowFromRead),
)

export function useOpenChecklists() {
  return useHeld(useRead(openChecklistsRead(), checklistsFromRead))
}

export function useChecklistsOf(tasks: readonly TaskRow[]) {
  const taskIds = tasks.map(({ id }) => id)
  return useHeld(useRead(subtasksRead(taskIds), checklistsFromRead))
}

/** Tasks that may count as done today. `tasksDoneToday` makes the final decision. */
export function useDoneToday(now: Date, zone: string): ReadResult<TaskReadRow[]> {
  return useHeld(useRead(doneTodayRead(now, zone)))
}

/** Null means all fendles. */
export function useHasDone(fendleIds: readonly FendleId[] | null): ReadResult<boolean> {
  const newest = useHeld(useRead(doneTasksRead(1, fendleIds)))
  return { ...newest, data: newest.data.length > 0 }
}

const tasksFromRead = (rows: TaskReadRow[]) => rows.map(taskRowFromRead)

function useHeld<Data>(read: ReadResult<Data>): ReadResult<Data> {
  return { ...read, data: useHeldWhileTicking(read.data) }
}

let taskCache = new Map<string, { row: TaskReadRow; task: TaskRow }>()

/** Reuses unchanged tasks, because there can be thousands. */
function openTasksFromRead(packed: PackedRows<TaskReadRow>[]): TaskRow[] {
  const before = taskCache
  taskCache = new Map()
  return unpackRows(packed).map((row) => {
    const last = before.get(row.id)
    const task = last && isSameRow(last.row, row) ? last.task : taskRowFromRead(row)
    taskCache.set(row.id, { row, task })
    return task
  })
}

function isSameRow(a: TaskReadRow, b: TaskReadRow): boolean {
  return (Object.keys(b) as (keyof TaskReadRow)[]).every((name) => a[name] === b[name])
}
