import type { ThingId } from '@fendles/core/ids/recordId'
import { recipeRecordOf } from '@fendles/core/recipes/records/recipeRecordOf'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import { cancelRecipeTimer } from '@fendles/core/recipes/records/recipeTimers'
import type { recipe_records } from '@fendles/core/schema/recipeTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import type { WriteContext } from '../runWrite'
import { writeRecipeRecord } from './writeRecipeRecord'

export type CancelledTimer = { opId: string; before: StoredRow<typeof recipe_records> }

/** Stops the timers of a recipe that goes. One that can't be changed now runs on. */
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
    const payload = { recipeId, expectedRevision: record.revision, content }
    try {
      const change = { recordId: before.id, op: 'upsert', payload } as const
      cancelled.push({ opId: await writeRecipeRecord(ctx, change), before })
    } catch (error) {
      if (!(error instanceof RecipeRuleError)) throw error
    }
  }
  return cancelled
}
