import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { planRecipeTask } from '@fendles/core/recipes/records/planRecipeTask'
import type { TaskDay } from '@fendles/core/tasks/taskDay'
import type { WriteContext } from '../runWrite'
import { writeRecipeAction } from './writeRecipeAction'

type Plan = {
  recipeId: ThingId
  /** The version to cook. */
  sourceRevisionId: string
  /** The recipe's note, to which the task is added. */
  noteId: NoteId
  name: string
  day: TaskDay
  accountZone: string
}

/** Creates a task to cook a recipe on a certain day. */
export async function planRecipe(ctx: WriteContext, plan: Plan): Promise<ThingId> {
  const taskId = ctx.newId()
  const parts = planRecipeTask({ ...plan, taskId, linkId: ctx.newId() })
  const operations = parts.map((part) => ({
    ...part,
    opId: ctx.newId(),
    clientUpdatedAt: ctx.now,
  }))
  await writeRecipeAction(ctx, { recipeId: plan.recipeId, taskPreconditions: [], operations })
  return taskId
}
