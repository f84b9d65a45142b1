import type { StoredRow } from '../../schema/rowTypes'
import type { things } from '../../schema/things'
import { thingFactsOf } from '../../things/thingFacts'
import { isSameValue } from '../../values/isSameValue'
import type { RecipeActionPayload } from '../../wire/payloads/recipeAction'
import { thingFieldsMatch } from '../../wire/payloads/thingExpectation'
import { firstVersionOf } from '../older/firstVersion'
import { changed, notAllowed, type RecipeProblem } from './recipeProblem'

type InnerOp = RecipeActionPayload['operations'][number]
type RecordOp = Extract<InnerOp, { entity: 'recipe_record' }>
type Expectation = RecipeActionPayload['taskPreconditions'][number]
type FindThing = (id: string) => StoredRow<typeof things> | undefined

/** Returns why an action as a whole is refused, or null if its parts may be checked one by one. */
export function recipeActionProblem(
  action: RecipeActionPayload,
  findThing: FindThing,
): RecipeProblem | null {
  const records = action.operations.filter((op) => op.entity === 'recipe_record')
  return (
    adoptionProblem(action) ??
    firstProblem(records, (op) => taskLinkProblem(op, action, findThing)) ??
    firstProblem(records, (op) => groceryProblem(op, action)) ??
    firstProblem(records, (op) => recipeIdProblem(op, action)) ??
    firstProblem(action.taskPreconditions, (expected) => taskProblem(expected, findThing))
  )
}

/** An older recipe without versions must get the first version that `firstVersionOf` returns. */
function adoptionProblem(action: RecipeActionPayload): RecipeProblem | null {
  const { legacyAdoption, recipeId, recipePrecondition: context, operations } = action
  if (!legacyAdoption) return null
  const first = context && firstVersionOf({ recipeId, ...context })
  const actual = operations.map(({ entityId: id, payload }) => ({ id, payload }))
  const expected = [first?.version, first?.selection].map((record) => ({
    id: record?.id,
    payload: { recipeId, expectedRevision: 0, content: record?.content },
  }))
  if (first && isSameValue(actual, expected)) return null
  return notAllowed('Review the older recipe before saving it.')
}

export function taskOfRecord({ payload: { content } }: RecordOp): string | null {
  const isOfTask = content.kind === 'grocery_contribution' || content.kind === 'planned_task'
  return isOfTask ? String(content.taskId) : null
}

function taskLinkProblem(
  op: RecordOp,
  action: RecipeActionPayload,
  findThing: FindThing,
): RecipeProblem | null {
  const taskId = taskOfRecord(op)
  if (taskId === null) return null
  const expected = action.taskPreconditions.find(({ id }) => id === taskId)
  const task = findThing(taskId)
  if (task?.kind === 'task' && task.deleted_at === null) {
    return expected ? null : changed('Open the task again before saving.')
  }
  // The task is missing or deleted. The action must create or restore it, unless `op` deletes the
  // recipe's link to a deleted task.
  const isMade = action.operations.some(
    (inner) =>
      inner.entity === 'entity' &&
      inner.entityId === taskId &&
      inner.op === 'upsert' &&
      (inner.payload.kind === 'task' || expected?.expectedDeleted),
  )
  const isRemoval = op.op === 'delete' && expected?.expectedDeleted
  return isMade || isRemoval ? null : changed('The task is unavailable.')
}

function groceryProblem(op: RecordOp, action: RecipeActionPayload): RecipeProblem | null {
  if (op.payload.content.kind !== 'grocery_contribution') return null
  const taskId = taskOfRecord(op)
  const changesTask = action.operations.some(
    ({ entity, entityId }) => entity === 'entity' && entityId === taskId,
  )
  const isTaskGone = action.taskPreconditions.some(
    ({ id, expectedDeleted }) => id === taskId && expectedDeleted,
  )
  if (changesTask || (op.op === 'delete' && isTaskGone)) return null
  return notAllowed('Change groceries together with their task.')
}

function recipeIdProblem({ payload }: RecordOp, { recipeId }: RecipeActionPayload) {
  if (payload.recipeId === recipeId) return null
  return notAllowed('The change belongs to another recipe.')
}

function taskProblem(
  { id, expectedFields, expectedDeleted = false }: Expectation,
  findThing: FindThing,
): RecipeProblem | null {
  const task = findThing(id)
  const isDeleted = task?.deleted_at !== null
  if (!task || (isDeleted && !expectedDeleted)) return changed('This task is unavailable.')
  const isAsSeen = thingFieldsMatch(thingFactsOf(task), expectedFields)
  if (isDeleted === expectedDeleted && isAsSeen) return null
  return changed('This task changed. Open it again before saving.')
}

function firstProblem<Part>(
  parts: readonly Part[],
  problemOf: (part: Part) => RecipeProblem | null,
): RecipeProblem | null {
  for (const part of parts) {
    const problem = problemOf(part)
    if (problem) return problem
  }
  return null
}
