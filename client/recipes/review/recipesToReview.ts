import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../../reads/makeRead'
import { RECIPE_DRAFT_SQL, RECIPE_OF_DRAFT_SQL } from '../../schema/recipeDrafts'
import { payloadFieldSql } from '../../schema/refusedNote'
import type { WriteContext } from '../../writes/runWrite'
import { dropRefused } from './sendRefusedAgain'

export type RecipeToReview = {
  recipeId: ThingId
  /** Null if the recipe has been deleted. */
  name: string | null
  refused: number
  /** Whether an edit failed to save, so it was never sent. */
  hasDraft: 0 | 1
}

/** Recipes with changes that stay on this device until the person handles them. */
export function recipesToReviewRead(): Read<RecipeToReview> {
  return makeRead(
    Sql`SELECT recipeId, name, sum(isRefused) AS refused, max(NOT isRefused) AS hasDraft
    FROM (
      SELECT ${payloadFieldSql(Sql`r`, 'recipeId')} AS recipeId, 1 AS isRefused
      FROM refused_writes r WHERE entity IN ('recipe_record', 'recipe_action')
      UNION ALL
      SELECT ${RECIPE_OF_DRAFT_SQL}, 0 FROM client_state WHERE ${RECIPE_DRAFT_SQL}
    ) LEFT JOIN entities ON id = recipeId AND deleted_at IS NULL
    WHERE recipeId IS NOT NULL GROUP BY recipeId ORDER BY name, recipeId`,
  )
}

export async function forgetRecipeChanges(ctx: WriteContext, recipeId: ThingId): Promise<void> {
  await dropRefused(ctx, recipeId)
  await ctx.tx.execute(
    Sql`DELETE FROM client_state WHERE ${RECIPE_DRAFT_SQL} AND ${RECIPE_OF_DRAFT_SQL} = ?`,
    [recipeId],
  )
}
