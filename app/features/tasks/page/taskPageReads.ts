import {
  type ConvertedIntoRow,
  convertedIntoRead,
  type TaskPageRow,
  taskPageRead,
} from '@fendles/client/reads/taskPage'
import { subtasksRead } from '@fendles/client/reads/taskReads'
import { checklistLines } from '@fendles/core/tasks/checklists/checklistLines'
import type { ChecklistLine } from '@fendles/core/tasks/lists/taskList'
import { subtaskFromRead, type TaskRow, taskRowFromRead } from '@fendles/core/tasks/taskRow'
import { type ReadResult, useRead } from '../../../base/library/useRead'

export type PageTask = TaskRow &
  Pick<TaskPageRow, 'remind' | 'noteWords' | 'fendleId' | 'parentOpen'>

/** Null for a task that isn't in the library. */
export function useTask(taskId: string): ReadResult<PageTask | null> {
  return useRead(taskPageRead(taskId), ([row]) => {
    if (!row) return null
    const { remind, noteWords, fendleId, parentOpen } = row
    return { ...taskRowFromRead(row), remind, noteWords, fendleId, parentOpen }
  })
}

/** The lines of the task's checklist, as they read today. */
export function useSubtasks(
  taskId: string,
  days: { todayKey: string; zone: string },
): ReadResult<ChecklistLine[]> {
  const { todayKey, zone } = days
  return useRead(subtasksRead([taskId]), (rows) => {
    const subtasks = rows.map((row) => subtaskFromRead(row, taskId))
    return checklistLines(subtasks, { cardDay: null, todayKey, tz: zone })?.items ?? []
  })
}

/** The note that the task was made into, if it was. */
export function useConvertedInto(taskId: string): ConvertedIntoRow | null {
  return useRead(convertedIntoRead(taskId)).data[0] ?? null
}
