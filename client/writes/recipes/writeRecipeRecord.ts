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

/** Writes one record of a recipe as the writer saw it. Gives the operation's id. */
export async function writeRecipeRecord(
  ctx: WriteContext,
  change: RecipeRecordChange,
): Promise<string> {
  const { recordId: entityId, op, payload } = change
  if (payload.content.kind === 'grocery_contribution') {
    throw new RecipeRuleError('Change groceries together with their task.')
  }
  const changed = goesOnInKitchen(payload.content) ? [entityId] : [entityId, payload.recipeId]
  await expectNothingToReview(ctx.tx, changed)
  const before = await applyRecipeRecord(ctx, change, { allowLegacy: false })
  const seen = seenRecord({ op, content: payload.content }, before)
  const queued = { entity: 'recipe_record', entityId, op, payload: { ...payload, seen } } as const
  return (await ctx.queue(queued)).opId
}

/**
 * Timers, cooks and the times made are written over nothing but themselves. They go on while a change of
 * the recipe waits for a review, for which nobody who cooks has a hand free.
 */
export function goesOnInKitchen({ kind }: { kind: string }): boolean {
  return KINDS_OF_COOKING.some((own) => own === kind)
}

/** Changes the rows of a record, and tells no server. Gives the record as it was. */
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
 * Whatever is written over a refused change would be refused as well. That of a record is known by
 * the record, that of an action by its recipe.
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
