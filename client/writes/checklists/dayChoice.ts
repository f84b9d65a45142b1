import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import type { DayChoicePlan } from '@fendles/core/tasks/planDayChoice'
import type { DayResult } from '@fendles/core/tasks/taskMove'
import type { WriteContext } from '../runWrite'
import { deleteTask } from '../tasks/deleteTask'
import { setTaskDays, undoTaskDays } from '../tasks/taskDays'
import { renameTask } from '../tasks/taskFields'
import { writeLink } from '../things/thingLinks'
import { makeSelectionTask } from './selectionTasks'

type DayChoice = {
  noteId: NoteId
  /** The note's text that the person saw when choosing. */
  noteContent: string
  plan: DayChoicePlan
  zone: string
}

type GivenDay = {
  taskId: ThingId
  isNewTask: boolean
  moved: DayResult[]
}

/**
 * Turns a date in a note's text into the due date of the task that contains it. If there is no such task, creates one.
 * Returns null if the text around the date can't become a task.
 */
export async function writeDayChoice(
  ctx: WriteContext,
  { noteId, noteContent: body, plan, zone }: DayChoice,
): Promise<GivenDay | null> {
  switch (plan.kind) {
    case 'nothing_to_anchor':
      return null
    case 'unchanged':
      return { taskId: plan.taskId, isNewTask: false, moved: [] }
    case 'set':
      if (plan.words) {
        const anchor = anchorize(body, plan.words.start, plan.words.end)
        await writeLink(ctx, { noteId, thingId: plan.taskId, anchor })
      }
      return { taskId: plan.taskId, isNewTask: false, moved: await setTaskDays(ctx, [plan], zone) }
    case 'make': {
      const { start: from, end: to } = plan.selection
      const taskId = await makeSelectionTask(ctx, { noteId, body, from, to })
      if (plan.name) await renameTask(ctx, taskId, plan.name)
      const moved = await setTaskDays(ctx, [{ taskId, day: plan.day }], zone)
      return { taskId, isNewTask: true, moved }
    }
  }
}

export async function undoDayChoice(
  ctx: WriteContext,
  { taskId, isNewTask, moved }: GivenDay,
  zone: string,
): Promise<void> {
  if (isNewTask) await deleteTask(ctx, taskId)
  else await undoTaskDays(ctx, moved, zone)
}
