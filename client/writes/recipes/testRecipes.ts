import { type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import type { PlannedTask } from '@fendles/core/recipes/records/recordContents'
import type { RecipeActionPayload } from '@fendles/core/wire/payloads/recipeAction'
import type { RecipeRecordChange } from './writeRecipeRecord'

type Part = RecipeActionPayload['operations'][number]

export function recordChange(
  recipeId: ThingId,
  recordId: string,
  content: { kind: string; [field: string]: unknown },
  { revision = 0, op = 'upsert' as 'upsert' | 'delete' } = {},
): RecipeRecordChange {
  return { recordId, op, payload: { recipeId, expectedRevision: revision, content } }
}

export function recordPart({ recordId, op, payload }: RecipeRecordChange): Part {
  return { ...stamp(), entity: 'recipe_record', entityId: recordId, op, payload }
}

export function plannedTask(taskId: ThingId): PlannedTask {
  return { kind: 'planned_task', sourceRevisionId: 'version', taskId }
}

export function taskPart(
  taskId: ThingId,
  payload: Extract<Part, { entity: 'entity' }>['payload'],
  op: 'upsert' | 'delete' = 'upsert',
): Part {
  return { ...stamp(), entity: 'entity', entityId: taskId, op, payload }
}

export function linkPart(noteId: NoteId, thingId: ThingId): Part {
  const payload = { entityId: thingId }
  return { ...stamp(), entity: 'item_entity', entityId: noteId, op: 'upsert', payload }
}

function stamp() {
  return { opId: newId(), clientUpdatedAt: new Date().toISOString() }
}
