import { recipeRecordOf } from '@fendles/core/recipes/records/recipeRecordOf'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import type { RecipeTimer } from '@fendles/core/recipes/records/recordContents'
import type { recipe_records } from '@fendles/core/schema/recipeTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import type { WriteContext } from '../runWrite'
import { writeRecipeRecord } from './writeRecipeRecord'

/** Changes a timer based on its current state, because another device may have changed it since it was shown. */
export async function changeTimer(
  ctx: WriteContext,
  recordId: string,
  change: (timer: RecipeTimer) => RecipeTimer,
): Promise<void> {
  const row = await ctx.tx.get<StoredRow<typeof recipe_records>>(
    Sql`SELECT * FROM recipe_records WHERE id = ? AND deleted_at IS NULL`,
    [recordId],
  )
  const record = row && recipeRecordOf(row)
  if (record?.content.kind !== 'timer')
    throw new RecipeRuleError('This timer is no longer available.')
  const { recipeId, revision: expectedRevision, content } = record
  const payload = { recipeId, expectedRevision, content: change(content) }
  await writeRecipeRecord(ctx, { recordId, op: 'upsert', payload })
}
