import type { ThingId } from '@fendles/core/ids/recordId'
import { recipeRecordOf } from '@fendles/core/recipes/records/recipeRecordOf'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import { cancelRecipeTimer } from '@fendles/core/recipes/records/recipeTimers'
import type { RecipeTimer } from '@fendles/core/recipes/records/recordContents'
import type { recipe_records } from '@fendles/core/schema/recipeTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import type { WriteContext } from '../runWrite'
import { writeRecipeRecord } from './writeRecipeRecord'

export type CancelledTimer = { opId: string; before: StoredRow<typeof recipe_records> }

/** Cancels the timers of a recipe that is being deleted. If a timer can't be changed, it keeps running. */
export async function cancelRecipeTimers(
  ctx: WriteContext,
  recipeId: ThingId,
): Promise<CancelledTimer[]> {
  const timers = await ctx.tx.getAll<StoredRow<typeof recipe_records>>(
    Sql`SELECT * FROM recipe_records WHERE user_id = ? AND recipe_id = ? AND deleted_at IS NULL
      AND content ->> '$.kind' = 'timer' AND content ->> '$.state' NOT IN ('canceled', 'expired')
    ORDER BY id`,
    [ctx.userId, recipeId],
  )
  const cancelled: CancelledTimer[] = []
  for (const before of timers) {
    const record = recipeRecordOf(before)
    if (record?.content.kind !== 'timer') continue
    const content = cancelRecipeTimer(record.content)
    const opId = await writeIfAllowed(ctx, before.id, { ...record, content })
    if (opId !== null) cancelled.push({ opId, before })
  }
  return cancelled
}

/**
 * Resumes timers when their recipe is restored, because someone may rely on them. Skips timers that have changed
 * since.
 */
export async function resumeRecipeTimers(
  ctx: WriteContext,
  timers: readonly CancelledTimer[],
): Promise<void> {
  for (const { before } of timers) {
    const row = await ctx.tx.get<StoredRow<typeof recipe_records>>(
      Sql`SELECT * FROM recipe_records WHERE id = ? AND deleted_at IS NULL`,
      [before.id],
    )
    const current = row && recipeRecordOf(row)
    const content = recipeRecordOf(before)?.content
    const isStillCancelled =
      current?.content.kind === 'timer' && current.content.state === 'canceled'
    if (isStillCancelled && content?.kind === 'timer') {
      await writeIfAllowed(ctx, before.id, { ...current, content })
    }
  }
}

type TimerChange = { recipeId: ThingId; revision: number; content: RecipeTimer }

async function writeIfAllowed(
  ctx: WriteContext,
  recordId: string,
  { recipeId, revision: expectedRevision, content }: TimerChange,
): Promise<string | null> {
  const payload = { recipeId, expectedRevision, content }
  try {
    return await writeRecipeRecord(ctx, { recordId, op: 'upsert', payload })
  } catch (error) {
    if (error instanceof RecipeRuleError) return null
    throw error
  }
}
