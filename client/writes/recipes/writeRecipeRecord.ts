import { seenRecord } from '@fendles/core/recipes/changes/mergeRecord'
import { refuse } from '@fendles/core/recipes/changes/recipeProblem'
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
import { JSON_LIST_SQL } from '../../reads/makeRead'
import type { WriteContext } from '../runWrite'

export type RecipeRecordChange = {
  recordId: string
  op: 'upsert' | 'delete'
  payload: RecipeRecordPayload
}

/** Writes a single record of a recipe, based on the version that the person saw. Returns the operation's id. */
export async function writeRecipeRecord(
  ctx: WriteContext,
  change: RecipeRecordChange,
): Promise<string> {
  const { recordId: entityId, op, payload } = change
  if (payload.content.kind === 'grocery_contribution') {
    throw new RecipeRuleError('Change groceries together with their task.')
  }
  const changed = isCookingRecord(payload.content) ? [entityId] : [entityId, payload.recipeId]
  await expectNothingToReview(ctx.tx, changed)
  const before = await applyRecipeRecord(ctx, change, { allowLegacy: false })
  const seen = seenRecord({ op, content: payload.content }, before)
  const queued = { entity: 'recipe_record', entityId, op, payload: { ...payload, seen } } as const
  return (await ctx.queue(queued)).opId
}

/**
 * Whether a record is about cooking: timers, cooks and times made. They don't depend on other changes to the
 * recipe, so they can still be saved while one waits for a review.
 */
export function isCookingRecord({ kind }: { kind: string }): boolean {
  return KINDS_OF_COOKING.some((own) => own === kind)
}

/** Changes only the local row of a record. Returns the previous row. */
export async function applyRecipeRecord(
  ctx: WriteContext,
  { recordId: id, op, payload }: RecipeRecordChange,
  { allowLegacy }: { allowLegacy: boolean },
): Promise<StoredRow<typeof recipe_records> | null> {
  const { recipeId, expectedRevision, content } = payload
  const thing = await ctx.tx.get<{ kind: string }>(Sql`SELECT kind FROM entities WHERE id = ?`, [
    recipeId,
  ])
  const stored = await ctx.tx.get<StoredRow<typeof recipe_records>>(
    Sql`SELECT * FROM recipe_records WHERE id = ?`,
    [id],
  )
  refuse(recipeRecordProblem({ op, payload, thingKind: thing?.kind ?? null, stored, allowLegacy }))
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
 * Fails if there is an earlier refused change that needs a review, because changes based on it would be refused
 * too. A refused record blocks only itself, a refused action the whole recipe.
 */
export async function expectNothingToReview(
  tx: LibraryReader,
  changedIds: readonly string[],
): Promise<void> {
  const refused = await tx.get(
    Sql`SELECT 1 FROM refused_writes WHERE entity IN ('recipe_record', 'recipe_action')
      AND entity_id IN ${JSON_LIST_SQL} LIMIT 1`,
    [JSON.stringify(changedIds)],
  )
  if (refused)
    throw new RecipeReviewNeededError('Review the earlier recipe change before saving another.')
}
