import type { ThingId } from '@fendles/core/ids/recordId'
import { type LoadedRecipe, recipeOfRecords } from '@fendles/core/recipes/reader/loadRecipe'
import { Sql } from '@fendles/core/schema/sql'
import { planFollowRecipe } from '@fendles/core/shopping/followRecipe'
import type { ShoppingChange } from '@fendles/core/wire/payloads/shoppingChange'
import type { WriteContext } from '../runWrite'
import { applyShoppingPlan } from '../shopping/changeShoppingList'
import { readRecipeContext, readRecipeRecords } from './recipeRecords'

/**
 * Changes a recipe, and updates the shopping list if the recipe is on it. Returns the change to the list, which the
 * caller sends to the server.
 */
export async function changeListedRecipe(
  ctx: WriteContext,
  recipeId: ThingId,
  change: () => Promise<unknown>,
): Promise<ShoppingChange> {
  const listed = await ctx.tx.get(
    Sql`SELECT 1 FROM shopping_recipes WHERE recipe_id = ? AND deleted_at IS NULL LIMIT 1`,
    [recipeId],
  )
  const before = listed && (await readRecipe(ctx, recipeId))
  await change()
  const after = before && (await readRecipe(ctx, recipeId))
  if (!before || !after) return { writes: [] }
  const plan = { before, after }
  const { writes, seen } = await applyShoppingPlan(ctx, (list) => planFollowRecipe(plan, list))
  return { writes, seen }
}

async function readRecipe(
  { tx, userId }: WriteContext,
  recipeId: ThingId,
): Promise<LoadedRecipe | null> {
  const context = await readRecipeContext(tx, userId, recipeId)
  const records = await readRecipeRecords(tx, userId, recipeId)
  return context && recipeOfRecords({ recipeId, context, records })
}
