import type { StoredRow } from '../../schema/rowTypes'
import type { things } from '../../schema/things'
import { attributesForWrite } from '../../things/attributesForWrite'
import { thingFactsOf } from '../../things/thingFacts'
import { isSameValue } from '../../values/isSameValue'
import type { RecipeActionPayload } from '../../wire/payloads/recipeAction'
import { thingFieldsMatch } from '../../wire/payloads/thingExpectation'
import { changed, notAllowed, type RecipeProblem } from './recipeProblem'

export type RecipeTaskOp = Extract<RecipeActionPayload['operations'][number], { entity: 'entity' }>

/** The fields of a task that a recipe may change. `kind` and `expectedFields` are only checked. */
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
    isSameValue(withoutAmount(JSON.parse(stored.attributes)), withoutAmount(payload.attributes))
  return isAmountOnly ? null : notAllowed('Existing task details cannot be replaced here.')
}

/** Removes the amount to buy, the only attribute of an existing task that a recipe may change. */
function withoutAmount(attributes: unknown): Record<string, unknown> {
  const { recipeGroceryAmount: _, ...rest } = attributesForWrite(attributes)
  return rest
}
