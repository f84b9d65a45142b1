import { recipeContextAllowsChange } from '@fendles/core/recipes/recipeContext'
import { recipeRecordProblem } from '@fendles/core/recipes/recipeRecordProblem'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { things } from '@fendles/core/schema/things'
import type { RecipeActionPayload, RecipeContext } from '@fendles/core/wire/payloads/recipeAction'
import { NOT_VALID_CODE, THING_CHANGED_CODE } from '@fendles/core/wire/refusals'
import type { AccountRows } from '../storage/accountRows'
import { applyThingFiling } from './filingOperations'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal } from './outcome'
import { restoreThing } from './thingDeletion'
import { expectThing } from './thingExpectation'
import { thingOf } from './thingOf'
import { applyThing, applyThingLink, createThing } from './thingOperations'

type RecordOp = OpOf<'recipe_record'>

export function applyRecipeRecord(context: OperationContext, op: RecordOp): Outcome {
  if (op.payload.content.kind === 'grocery_contribution') {
    throw new Refusal(NOT_VALID_CODE, 'Change groceries together with their task.')
  }
  return writeRecord(context, op, { allowLegacy: false })
}

function writeRecord(
  { rows, now, madeAt }: OperationContext,
  { entityId: id, op, payload }: RecordOp,
  { allowLegacy }: { allowLegacy: boolean },
): Outcome {
  const { recipeId, expectedRevision, content } = payload
  const row = rows.find(recipe_records, id)
  const problem = recipeRecordProblem({
    op,
    payload,
    thingKind: rows.find(things, recipeId)?.kind ?? null,
    stored: row ? { recipeId: row.recipe_id, revision: row.revision ?? 0 } : null,
    allowLegacy,
  })
  if (problem) {
    const code = problem.reason === 'changed' ? THING_CHANGED_CODE : NOT_VALID_CODE
    throw new Refusal(code, problem.message)
  }
  rows.save(recipe_records, {
    id,
    user_id: rows.account,
    recipe_id: recipeId,
    content: op === 'delete' ? row?.content : content,
    revision: expectedRevision + 1,
    created_at: row?.created_at ?? madeAt,
    updated_at: now,
    deleted_at: op === 'delete' ? madeAt : null,
  })
  return APPLIED
}

/** Changes a recipe with its tasks, if all of them still are as the person saw them. */
export function applyRecipeAction(
  context: OperationContext,
  action: OpOf<'recipe_action'>,
): Outcome {
  const { payload } = action
  expectRecipe(context.rows, payload)
  for (const precondition of payload.taskPreconditions) expectTask(context.rows, precondition)
  const allowLegacy = !!payload.legacyAdoption || !!payload.legacyCopy
  for (const op of payload.operations) {
    if (op.entity === 'item_entity') applyThingLink(context, op)
    else if (op.entity === 'entity_category') applyThingFiling(context, op)
    else if (op.entity === 'recipe_record') {
      if (op.payload.recipeId !== payload.recipeId) {
        throw new Refusal(NOT_VALID_CODE, 'The change belongs to another recipe.')
      }
      writeRecord(context, op, { allowLegacy })
    } else if (payload.legacyCopy && op.entityId === payload.recipeId) {
      createThing(context, op.entityId, { ...op.payload, kind: 'recipe' })
    } else {
      // The preconditions say which tasks the person knew as deleted.
      if (op.op === 'upsert') restoreThing(context, op.entityId)
      applyThing(context, op)
    }
  }
  return APPLIED
}

function expectRecipe(rows: AccountRows, payload: RecipeActionPayload): void {
  const expected = payload.recipePrecondition
  if (
    !expected ||
    recipeContextAllowsChange(payload, expected, contextOf(rows, payload.recipeId))
  ) {
    return
  }
  throw new Refusal(THING_CHANGED_CODE, 'This recipe changed. Open it again before saving.')
}

function contextOf(rows: AccountRows, recipeId: string): RecipeContext {
  const recipe = thingOf(rows, recipeId)
  return {
    name: recipe.name,
    nameStatus: recipe.name_status,
    attributes: JSON.parse(recipe.attributes),
    records: rows.where(recipe_records, '"recipe_id" = ?', recipeId).map((record) => ({
      id: record.id,
      revision: record.revision ?? 0,
      content: JSON.parse(record.content ?? 'null'),
      deleted: record.deleted_at !== null,
    })),
  }
}

function expectTask(
  rows: AccountRows,
  { id, expectedFields, expectedDeleted = false }: RecipeActionPayload['taskPreconditions'][number],
): void {
  const task = thingOf(rows, id)
  if ((task.deleted_at !== null) !== expectedDeleted) {
    throw new Refusal(THING_CHANGED_CODE, `“${task.name}” was changed on another device.`)
  }
  expectThing(task, expectedFields)
}
