import { type RecipeRow, recipeOfRow, recipesRead } from '@fendles/client/recipes/recipesRead'
import type { ThingId } from '@fendles/core/ids/recordId'
import { type LoadedRecipe, loadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { type ReadResult, useRead } from '../../../base/library/useRead'

/** A recipe with all that is recorded about it, live. Null until it is read. */
export function useRecipe(recipeId: ThingId): ReadResult<LoadedRecipe | null> {
  return useRead(recipesRead([recipeId]), composed)
}

function composed([row]: readonly RecipeRow[]): LoadedRecipe | null {
  return row ? loadedRecipe(recipeOfRow(row)) : null
}
