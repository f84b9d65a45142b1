import type { DayChoicePlan } from '@fendles/core/tasks/planDayChoice'
import type { WriteContext } from '../runWrite'
import { setTaskDays } from '../tasks/taskDays'
import { renameTask } from '../tasks/taskFields'
import { makeSelectionTask } from './taskInNote'

type DayChoice = {
  noteId: string
  /** The note's text as the person saw it. */
  noteContent: string
  plan: DayChoicePlan
  zone: string
}

/** Gives the task that has the day now, and whether it is new; null when there is none. */
export async function writeDayChoice(
  ctx: WriteContext,
  { noteId, noteContent: body, plan, zone }: DayChoice,
): Promise<{ taskId: string; made: boolean } | null> {
  switch (plan.kind) {
    case 'nothing_to_anchor':
      return null
    case 'unchanged':
      return { taskId: plan.taskId, made: false }
    case 'set':
      await setTaskDays(ctx, [plan], zone)
      return { taskId: plan.taskId, made: false }
    case 'make': {
      const { start: from, end: to } = plan.selection
      const taskId = await makeSelectionTask(ctx, { noteId, body, from, to })
      if (plan.name) await renameTask(ctx, taskId, plan.name)
      await setTaskDays(ctx, [{ taskId, day: plan.day }], zone)
      return { taskId, made: true }
    }
  }
}
