import { newId } from '@fendles/core/ids/recordId'
import { canMoveToNewReading } from '@fendles/core/recipes/changes/canMoveToNewReading'
import { mergeRecord } from '@fendles/core/recipes/changes/mergeRecord'
import { rebaseAction } from '@fendles/core/recipes/changes/rebaseAction'
import { recipeActionProblem } from '@fendles/core/recipes/changes/recipeActionProblem'
import type { RecipeProblem } from '@fendles/core/recipes/changes/recipeProblem'
import { recipeRecordProblem } from '@fendles/core/recipes/changes/recipeRecordProblem'
import { recipeTaskProblem } from '@fendles/core/recipes/changes/recipeTaskProblem'
import {
  asCompared,
  isRecipeChoice,
  recipeContextAllowsChange,
  recipeContextOf,
  withoutChoices,
} from '@fendles/core/recipes/records/recipeContext'
import { recipeRecordOf } from '@fendles/core/recipes/records/recipeRecordOf'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { RecipeActionPayload } from '@fendles/core/wire/payloads/recipeAction'
import { NOT_VALID_CODE, THING_CHANGED_CODE } from '@fendles/core/wire/refusals'
import { changeListedRecipe, correctListedRecipe } from '../recipes/changeListedRecipe'
import { applyThingFiling } from './filingOperations'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal, STALE } from './outcome'
import { refuseLongValue } from './refuseLongChange'
import { applyShoppingChange } from './shoppingOperations'
import { restoreThing } from './thingDeletion'
import { thingOf } from './thingOf'
import { applyThing, applyThingLink } from './thingOperations'

type RecordOp = OpOf<'recipe_record'>

const RECIPE_CHANGED = 'This recipe changed. Open it again before saving.'

export function applyRecipeRecord(context: OperationContext, op: RecordOp): Outcome {
  // Such a record links a recipe to a task for buying an ingredient, so it is only written in a `recipe_action`.
  if (op.payload.content.kind === 'grocery_contribution') {
    throw new Refusal(NOT_VALID_CODE, 'Change groceries together with their task.')
  }
  const stored = context.rows.find(recipe_records, op.entityId)
  // Another device has already deleted or created this record. If it says that the recipe was made, `STALE` tells
  // `isAlreadyCounted` not to change the recipe's count again.
  if (op.op === 'delete' && stored?.deleted_at) return STALE
  const isCreatedTwice = op.payload.seen === null && stored?.deleted_at === null
  writeRecord(context, mergeWithStored(context, op), { allowLegacyRevision: false })
  return isCreatedTwice ? STALE : APPLIED
}

/** Merges the device's change into the current record. Older apps don't send `seen`, so their changes aren't merged. */
function mergeWithStored({ rows }: OperationContext, op: RecordOp): RecordOp {
  const { seen, ...payload } = op.payload
  if (seen === undefined) return op
  const row = rows.find(recipe_records, op.entityId) ?? null
  const content = mergeRecord({ op: op.op, content: payload.content, seen }, row)
  if (!content) throw new Refusal(THING_CHANGED_CODE, RECIPE_CHANGED)
  refuseLongValue(content)
  return { ...op, payload: { ...payload, content, expectedRevision: row?.revision ?? 0 } }
}

/** Only the first version of an older recipe may have the kind "legacy_revision". */
function writeRecord(
  { rows, now, madeAt }: OperationContext,
  { entityId: id, op, payload }: RecordOp,
  { allowLegacyRevision }: { allowLegacyRevision: boolean },
): void {
  const { recipeId, expectedRevision, content } = payload
  const row = rows.find(recipe_records, id)
  const problem = recipeRecordProblem({
    op,
    payload,
    thingKind: rows.find(things, recipeId)?.kind ?? null,
    stored: row ?? null,
    allowLegacyRevision,
  })
  refuseIf(problem)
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
}

/**
 * Changes a recipe together with its tasks. If they have changed since the person saw them, the action is adapted or
 * refused, because amounts and steps from different versions don't fit together.
 */
export function applyRecipeAction(
  context: OperationContext,
  { payload }: OpOf<'recipe_action'>,
): Outcome {
  const { rows } = context
  refuseIf(recipeActionProblem(payload, (id) => rows.find(things, id)))
  if (payload.legacyAdoption) return addFirstVersion(context, payload)
  const operations = rebaseOperations(context, payload)
  const apply = () => {
    for (const op of operations) applyPart(context, op, payload)
  }
  const { recipeId, shopping } = payload
  const isAsSeen = operations === payload.operations
  if (shopping && isAsSeen && shopping.writes.length > 0) {
    apply()
    applyShoppingChange(context, shopping)
    correctListedRecipe(context, recipeId)
  }
  // Another device may have changed the recipe or put it on the shopping list, so this device didn't know what to buy.
  else if (shopping) changeListedRecipe(context, recipeId, apply)
  else apply()
  return APPLIED
}

function applyPart(
  context: OperationContext,
  op: RecipeActionPayload['operations'][number],
  action: RecipeActionPayload,
): void {
  if (op.entity === 'item_entity') applyThingLink(context, op)
  else if (op.entity === 'entity_category') applyThingFiling(context, op)
  else if (op.entity === 'recipe_record') writeRecord(context, op, { allowLegacyRevision: false })
  else {
    refuseIf(recipeTaskProblem(op, action, context.rows.find(things, op.entityId) ?? null))
    // A deleted task only gets here if the person knew that it was deleted and wants it back.
    if (op.op === 'upsert') restoreThing(context, op.entityId)
    applyThing(context, op)
  }
}

/**
 * Adds the first version of a recipe that was saved before recipes had versions. If another device
 * has already added one, that version stays selected. The new one is only kept for changes that are
 * based on it.
 */
function addFirstVersion(
  context: OperationContext,
  { recipeId, operations }: RecipeActionPayload,
): Outcome {
  const { rows } = context
  const isSelected = rows
    .where(recipe_records, Sql`"recipe_id" = ?`, recipeId)
    .some((row) => row.deleted_at === null && recipeRecordOf(row)?.content.kind === 'selection')
  for (const op of operations) {
    const isNeeded = op.entity === 'recipe_record' && !rows.find(recipe_records, op.entityId)
    const isSecondSelection = isSelected && isNeeded && op.payload.content.kind === 'selection'
    if (isNeeded && !isSecondSelection) writeRecord(context, op, { allowLegacyRevision: true })
  }
  return APPLIED
}

/**
 * Adapts an action to the recipe's current state. Choices, such as the number of servings, are easy
 * to make again, so the last one wins and never blocks other changes. A new version read from the
 * source doesn't block changes either, because corrections are carried over to it.
 */
function rebaseOperations(
  { rows, now }: OperationContext,
  payload: RecipeActionPayload,
): RecipeActionPayload['operations'] {
  const { recipeId, recipePrecondition, taskPreconditions, operations } = payload
  if (!recipePrecondition) return operations
  // Older apps send complete records, so keep only the parts that are compared.
  const seen = asCompared(recipePrecondition)
  const stored = rows.where(recipe_records, Sql`"recipe_id" = ?`, recipeId)
  const context = recipeContextOf(thingOf(rows, recipeId), stored)
  const revisions = new Map(stored.map(({ id, revision }) => [id, revision]))
  const isBasedOnLatest = operations.every(
    (op) =>
      op.entity !== 'recipe_record' ||
      op.payload.expectedRevision === (revisions.get(op.entityId) ?? 0),
  )
  if (isBasedOnLatest && recipeContextAllowsChange(payload, seen, context)) return operations
  const canBeRebased =
    !hasOnlyFoundFoods(payload) &&
    (isRecipeChoice(payload) ||
      canMoveToNewReading(payload, seen, context) ||
      recipeContextAllowsChange(payload, withoutChoices(seen), withoutChoices(context)))
  if (taskPreconditions.length > 0 || !canBeRebased) {
    throw new Refusal(THING_CHANGED_CODE, RECIPE_CHANGED)
  }
  const records = stored.flatMap((row) => recipeRecordOf(row) ?? [])
  const rebased = rebaseAction(payload, { context, records, tasks: new Map() }, { newId, at: now })
  return rebased?.operations ?? []
}

/**
 * Automatically matched foods aren't rebased. They could replace foods that the person has chosen, and the app can match
 * foods again.
 */
function hasOnlyFoundFoods({ operations }: RecipeActionPayload): boolean {
  return operations.every(
    (op) =>
      op.entity === 'recipe_record' &&
      op.payload.content.kind === 'nutrition_evidence' &&
      op.payload.content.foodOrigin === 'automatic',
  )
}

function refuseIf(problem: RecipeProblem | null): void {
  if (!problem) return
  const code = problem.reason === 'changed' ? THING_CHANGED_CODE : NOT_VALID_CODE
  throw new Refusal(code, problem.message)
}
