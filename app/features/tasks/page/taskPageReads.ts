import { type ReadResult, useRead } from '@fendles/app/base/library/useRead'
import {
  type ConvertedIntoRow,
  convertedIntoRead,
  type TaskPageRow,
  taskPageRead,
} from '@fendles/client/reads/tasks/taskPage'
import { subtasksRead } from '@fendles/client/reads/tasks/taskReads'
import type { ThingId } from '@fendles/core/ids/recordId'
import { checklistLines } from '@fendles/core/tasks/checklists/checklistLines'
import type { ChecklistLine } from '@fendles/core/tasks/lists/taskList'
import { subtaskFromRead, type TaskRow, taskRowFromRead } from '@fendles/core/tasks/taskRow'

export type PageTask = TaskRow &
  Pick<TaskPageRow, 'remind' | 'noteText' | 'fendleId' | 'parentOpen'>

/** Null if the task isn't in the library. */
export function useTask(taskId: ThingId): ReadResult<PageTask | null> {
  return useRead(taskPageRead(taskId), ([row]) => {
    if (!row) return null
    const { remind, noteText, fendleId, parentOpen } = row
    return { ...taskRowFromRead(row), remind, noteText, fendleId, parentOpen }
  })
}

export function useSubtasks(
  taskId: ThingId,
  days: { todayKey: string; zone: string },
): ReadResult<ChecklistLine[]> {
  const { todayKey, zone } = days
  return useRead(subtasksRead([taskId]), (rows) => {
    const subtasks = rows.map((row) => subtaskFromRead(row, taskId))
    return checklistLines(subtasks, { cardDay: null, todayKey, zone })?.items ?? []
  })
}

export function useConvertedInto(taskId: ThingId): ConvertedIntoRow | null {
  return useRead(convertedIntoRead(taskId)).data[0] ?? null
}
