import type { ThingId } from '@fendles/core/ids/recordId'
import { seenRecord } from '@fendles/core/recipes/changes/mergeRecord'
import { refuseIf } from '@fendles/core/recipes/changes/recipeProblem'
import { recipeRecordProblem } from '@fendles/core/recipes/changes/recipeRecordProblem'
import { KINDS_OF_COOKING } from '@fendles/core/recipes/records/recipeContext'
import {
  RecipeReviewNeededError,
  RecipeRuleError,
} from '@fendles/core/recipes/records/recipeRuleError'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import type { RecipeRecordPayload } from '@fendles/core/wire/payloads/recipeAction'
import type { LibraryReader } from '../../database/port'
import { payloadFieldSql } from '../../schema/refusedNote'
import type { WriteContext } from '../runWrite'

export type RecipeRecordChange = {
  recordId: string
  op: 'upsert' | 'delete'
  payload: RecipeRecordPayload
}

export async function writeRecipeRecord(
  ctx: WriteContext,
  change: RecipeRecordChange,
): Promise<string> {
  const { recordId, op, payload } = change
  const { recipeId, content } = payload
  if (content.kind === 'grocery_contribution') {
    throw new RecipeRuleError('Change groceries together with their task.')
  }
  await expectNothingToReview(ctx.tx, recipeId, isCookingRecord(content) ? recordId : undefined)
  const before = await applyRecipeRecord(ctx, change, { allowLegacyRevision: false })
  const seen = seenRecord({ op, content }, before)
  const entity = 'recipe_record'
  return (await ctx.queue({ entity, entityId: recordId, op, payload: { ...payload, seen } })).opId
}

/**
 * Whether a record is a timer or a cooking session, or says that the recipe was made. Such records
 * don't depend on other changes to the recipe, so they can still be saved while another change
 * waits for a review.
 */
export function isCookingRecord({ kind }: { kind: string }): boolean {
  return KINDS_OF_COOKING.some((cookingKind) => cookingKind === kind)
}

/** Changes only the local row of a record. Returns the previous row. */
export async function applyRecipeRecord(
  ctx: WriteContext,
  { recordId: id, op, payload }: RecipeRecordChange,
  { allowLegacyRevision }: { allowLegacyRevision: boolean },
): Promise<StoredRow<typeof recipe_records> | null> {
  const { recipeId, expectedRevision, content } = payload
  const thing = await ctx.tx.get<{ kind: string }>(Sql`SELECT kind FROM entities WHERE id = ?`, [
    recipeId,
  ])
  const stored = await ctx.tx.get<StoredRow<typeof recipe_records>>(
    Sql`SELECT * FROM recipe_records WHERE id = ?`,
    [id],
  )
  refuseIf(
    recipeRecordProblem({
      op,
      payload,
      thingKind: thing?.kind ?? null,
      stored,
      allowLegacyRevision,
    }),
  )
  await ctx.upsert(recipe_records, {
    id,
    user_id: ctx.userId,
    recipe_id: recipeId,
    revision: expectedRevision + 1,
    content: op === 'delete' ? stored?.content : content,
    created_at: stored?.created_at ?? ctx.now,
    updated_at: ctx.now,
    deleted_at: op === 'delete' ? ctx.now : null,
  })
  return stored
}

/**
 * Fails while a refused change to the recipe waits for a review, because later changes would be
 * refused too. If `recordId` is given, only refused changes to that record count.
 */
export async function expectNothingToReview(
  tx: LibraryReader,
  recipeId: ThingId,
  recordId?: string,
): Promise<void> {
  if (await hasChangeToReview(tx, recipeId, recordId))
    throw new RecipeReviewNeededError('Review the earlier recipe change before saving another.')
}

export async function hasChangeToReview(
  tx: LibraryReader,
  recipeId: ThingId,
  recordId?: string,
): Promise<boolean> {
  const refused = await tx.get(
    Sql`SELECT 1 FROM refused_writes r WHERE entity IN ('recipe_record', 'recipe_action')
      AND ${payloadFieldSql(Sql`r`, 'recipeId')} = ? AND entity_id = ifnull(?, entity_id) LIMIT 1`,
    [recipeId, recordId ?? null],
  )
  return Boolean(refused)
}
