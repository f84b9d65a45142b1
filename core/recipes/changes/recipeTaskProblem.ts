import type { StoredRow } from '../../schema/rowTypes'
import type { things } from '../../schema/things'
import { attributesForWrite } from '../../things/attributesForWrite'
import { thingFactsOf } from '../../things/thingFacts'
import type { RecipeActionPayload } from '../../wire/payloads/recipeAction'
import { thingFieldsMatch } from '../../wire/payloads/thingExpectation'
import { recipeValuesEqual } from '../records/recipeValuesEqual'
import { changed, notAllowed, type RecipeProblem } from './recipeProblem'

export type RecipeTaskOp = Extract<RecipeActionPayload['operations'][number], { entity: 'entity' }>

/** What a recipe may change of a task. The other two say which task it is. */
const TASK_FIELDS = [
  'name',
  'state',
  'stateAt',
  'origin',
  'recurrence',
  'remind',
  'attributes',
  'dueOn',
  'dueTime',
  'dueZone',
  'dueAt',
  'dueAllDay',
  'scheduledFor',
  'kind',
  'expectedFields',
]

/** Why a recipe can't make or change a task in this way, or null when it can. */
export function recipeTaskProblem(
  { op, entityId, payload }: RecipeTaskOp,
  { taskPreconditions }: RecipeActionPayload,
  stored: StoredRow<typeof things> | null,
): RecipeProblem | null {
  const expected = taskPreconditions.find(({ id }) => id === entityId)
  const comesBack = op === 'upsert' && expected?.expectedDeleted
  if (stored && (stored.kind !== 'task' || (stored.deleted_at !== null && !comesBack))) {
    return changed('This task is unavailable.')
  }
  if (!stored && (op === 'delete' || payload.kind !== 'task' || !payload.name?.trim())) {
    return notAllowed('A new task needs a name.')
  }
  if (stored && !expected) return notAllowed('Check the task before changing it.')
  if (stored && !thingFieldsMatch(thingFactsOf(stored), payload.expectedFields ?? {})) {
    return changed('This task changed. Open it again before saving.')
  }
  const unknown = Object.keys(payload).find((field) => !TASK_FIELDS.includes(field))
  if (unknown) return notAllowed(`Task field ${unknown} is not supported here.`)
  if (!stored || payload.attributes === undefined) return null
  const isAmountOnly =
    expected?.expectedFields.attributes !== undefined &&
    recipeValuesEqual(
      withoutAmount(JSON.parse(stored.attributes)),
      withoutAmount(payload.attributes),
    )
  return isAmountOnly ? null : notAllowed('Existing task details cannot be replaced here.')
}

/** How much of an ingredient to buy is all that a recipe knows of a task's details. */
function withoutAmount(attributes: unknown): Record<string, unknown> {
  const { recipeGroceryAmount: _, ...rest } = attributesForWrite(attributes)
  return rest
}
