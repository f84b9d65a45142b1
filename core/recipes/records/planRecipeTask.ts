import type { NoteId, ThingId } from '../../ids/recordId'
import { checkTaskDay, oldFieldsFromDay, type TaskDay } from '../../tasks/taskDay'
import type { RecipeActionPayload } from '../../wire/payloads/recipeAction'
import { RecipeRuleError } from './recipeRuleError'
import type { PlannedTask } from './recordContents'

type Unstamped<Operation> = Operation extends unknown
  ? Omit<Operation, 'opId' | 'clientUpdatedAt'>
  : never
type PlannedOperation = Unstamped<RecipeActionPayload['operations'][number]>

type RecipeTask = {
  recipeId: ThingId
  sourceRevisionId: string
  /** The task is added to the note that contains the recipe. */
  noteId: NoteId
  taskId: ThingId
  linkId: string
  name: string
  day: TaskDay
  accountZone: string
}

/** The operations for a new task to cook a recipe. They must be applied together. */
export function planRecipeTask(task: RecipeTask): PlannedOperation[] {
  const { recipeId, sourceRevisionId, noteId, taskId, linkId, accountZone } = task
  const name = task.name.trim()
  if (!name) throw new RecipeRuleError('A task needs a name.')
  const { dueOn, dueTime, dueZone } = task.day
  if ((dueTime && !dueOn) || (dueZone && !dueTime)) {
    throw new RecipeRuleError('A time needs a day and a time zone needs a time.')
  }
  const checked = checkTaskDay(task.day)
  if (!checked.ok) throw new RecipeRuleError(checked.message)

  const { dueAt, dueAllDay, scheduledFor } = oldFieldsFromDay(checked.day, accountZone)
  const state = { kind: 'task', state: 'open', stateAt: null, origin: 'person' } as const
  const day = { ...checked.day, dueAt, dueAllDay, scheduledFor }
  const link: PlannedTask = { kind: 'planned_task', sourceRevisionId, taskId }
  return [
    { entity: 'entity', entityId: taskId, op: 'upsert', payload: { name, ...state, ...day } },
    { entity: 'item_entity', entityId: noteId, op: 'upsert', payload: { entityId: taskId } },
    {
      entity: 'recipe_record',
      entityId: linkId,
      op: 'upsert',
      payload: { recipeId, expectedRevision: 0, content: link },
    },
  ]
}
