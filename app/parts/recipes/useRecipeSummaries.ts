import { type RecipeRow, recipeOfRow, recipesRead } from '@fendles/client/reads/recipes/recipesRead'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { IngredientArtId } from '@fendles/core/recipes/artwork/paintings'
import { loadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { pageServings } from '@fendles/core/recipes/shown/pageServings'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { useRead } from '../../base/library/useRead'
import { recipePaintings } from './shown/recipePaintings'
import { servingEnergy } from './shown/servingEnergy'

export type RecipeSummary = {
  /** The number of servings that the recipe's page shows. */
  servings: number | null
  /** The calories of one serving: "520", "480–560". Null if they aren't known. */
  energy: string | null
  paintings: readonly IngredientArtId[]
}

export function useRecipeSummaries(
  recipeIds: readonly ThingId[],
): ReadonlyMap<ThingId, RecipeSummary> {
  return useRead(recipeIds.length > 0 ? recipesRead(recipeIds) : null, summariesOf).data
}

function summariesOf(rows: readonly RecipeRow[]): ReadonlyMap<ThingId, RecipeSummary> {
  return new Map(rows.map((row) => [row.recipeId, recipeSummary(row)]))
}

function recipeSummary(row: RecipeRow): RecipeSummary {
  const recipe = loadedRecipe(recipeOfRow(row))
  return {
    servings: isShown(recipe) ? pageServings(recipe).servings : null,
    energy: recipe.status === 'ready' ? servingEnergy(recipe) : null,
    paintings: recipePaintings(recipe),
  }
}
