import { newId, type ThingId } from '@fendles/core/ids/recordId'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import {
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
} from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { planFollowRecipe } from '@fendles/core/shopping/followRecipe'
import { planCorrectRecipe, planMergeRecipe } from '@fendles/core/shopping/recipesOnList'
import { recipeToBuy } from '@fendles/core/shopping/recipeToBuy'
import type { PlanContext, ShoppingList } from '@fendles/core/shopping/shoppingList'
import { storedShoppingList } from '@fendles/core/shopping/storedShoppingList'
import type { ShoppingChange, ShoppingWrite } from '@fendles/core/wire/payloads/shoppingChange'
import { applyShoppingWrite } from '../operations/shoppingOperations'
import type { AccountRows } from '../storage/accountRows'
import type { Context } from './recipeRecords'
import { storedRecipe } from './storedRecipe'

/** Changes a recipe, and updates the shopping list if the recipe is on it. The caller sorts the list. */
export function changeListedRecipe<Result>(
  { rows, now }: Context,
  recipeId: ThingId,
  change: () => Result,
): Result {
  const isListed = Sql`recipe_id = ? AND deleted_at IS NULL`
  const before =
    rows.idsWhere(shopping_recipes, isListed, recipeId).length > 0 && storedRecipe(rows, recipeId)
  const result = change()
  const after = before && storedRecipe(rows, recipeId)
  if (!before || !after) return result
  changeList({ rows, now }, (list) => planFollowRecipe({ before, after }, list))
  return result
}

/** Corrects the recipes from which a device put ingredients on the shopping list. */
export function correctAddedRecipes(context: Context, { writes }: ShoppingChange): void {
  const listedIds = writes.flatMap((write) =>
    write.table === 'shopping_sources' && write.op === 'upsert'
      ? (write.fields.shoppingRecipeId ?? [])
      : [],
  )
  const listed = context.rows.findAll(shopping_recipes, [...new Set(listedIds)])
  // A recipe can be on the list several times, and correcting it reads the whole list.
  const recipeIds = new Set(listed.map(({ recipe_id }) => recipe_id))
  for (const recipeId of recipeIds) correctListedRecipe(context, recipeId)
}

/**
 * Corrects a recipe on the shopping list after a device has changed the list without knowing what others had changed:
 * the recipe, or that it was on the list already.
 */
export function correctListedRecipe({ rows, now }: Context, recipeId: ThingId): void {
  const stored = storedRecipe(rows, recipeId)
  if (!stored || !isShown(stored)) return
  const recipe = recipeToBuy(stored)
  changeList({ rows, now }, (list) => planMergeRecipe(recipe, list))
  changeList({ rows, now }, (list) => planCorrectRecipe({ before: recipe, after: recipe }, list))
}

function changeList(
  { rows, now }: Context,
  plan: (context: PlanContext) => readonly ShoppingWrite[],
): void {
  for (const write of plan({ list: shoppingListOf(rows), newId, now })) {
    applyShoppingWrite({ rows, now, madeAt: now }, write)
  }
}

function shoppingListOf(rows: AccountRows): ShoppingList {
  const isLive = Sql`deleted_at IS NULL`
  return storedShoppingList({
    recipes: rows.where(shopping_recipes, isLive),
    sources: rows.where(shopping_sources, isLive),
    lines: rows.where(shopping_lines, isLive),
    aisles: rows.where(shopping_aisles, isLive),
  })
}
