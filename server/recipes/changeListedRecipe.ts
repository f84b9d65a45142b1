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
import { planCorrectRecipe } from '@fendles/core/shopping/recipesOnList'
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

/** Corrects recipes that a device put on the shopping list without knowing their latest changes. */
export function correctAddedRecipes({ rows, now }: Context, { writes }: ShoppingChange): void {
  const recipeIds = new Set(
    writes.flatMap((write) =>
      write.table === 'shopping_recipes' && write.op === 'upsert'
        ? (write.fields.recipeId ?? [])
        : [],
    ),
  )
  if (recipeIds.size === 0) return
  changeList({ rows, now }, (list) =>
    [...recipeIds].flatMap((recipeId) => {
      const recipe = storedRecipe(rows, recipeId)
      if (!recipe || !isShown(recipe)) return []
      const current = recipeToBuy(recipe)
      return planCorrectRecipe({ before: current, after: current }, list)
    }),
  )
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
