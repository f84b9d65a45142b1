import type { ThingId } from '@fendles/core/ids/recordId'
import type { recipe_records } from '@fendles/core/schema/recipeTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import type { WriteContext } from '../runWrite'
import { RecipeRuleError } from './recipeRuleError'
import { writeRecipeRecord } from './writeRecipeRecord'

export type CancelledTimer = { opId: string; before: StoredRow<typeof recipe_records> }

/** Stops the timers of a recipe that goes. One that can't be changed now runs on. */
export async function cancelRecipeTimers(
  ctx: WriteContext,
  recipeId: ThingId,
): Promise<CancelledTimer[]> {
  const timers = await ctx.tx.getAll<StoredRow<typeof recipe_records>>(
    `SELECT * FROM recipe_records WHERE user_id = ? AND recipe_id = ? AND deleted_at IS NULL
      AND content ->> '$.kind' = 'timer' AND content ->> '$.state' NOT IN ('canceled', 'expired')
    ORDER BY id`,
    [ctx.userId, recipeId],
  )
  const cancelled: CancelledTimer[] = []
  for (const before of timers) {
    const stopped = { state: 'canceled', startedAt: null, deadlineAt: null, clockAnchor: null }
    const content = { ...JSON.parse(before.content ?? ''), ...stopped }
    const payload = { recipeId, expectedRevision: before.revision ?? 0, content }
    try {
      const change = { recordId: before.id, op: 'upsert', payload } as const
      cancelled.push({ opId: await writeRecipeRecord(ctx, change), before })
    } catch (error) {
      if (!(error instanceof RecipeRuleError)) throw error
    }
  }
  return cancelled
}
