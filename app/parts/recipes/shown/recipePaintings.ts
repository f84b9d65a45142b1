import { ingredientPainting } from '@fendles/core/recipes/artwork/paintingOf'
import type { IngredientArtId } from '@fendles/core/recipes/artwork/paintings'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'

/** Paintings of the ingredients, shown if the recipe has no photo. */
export function recipePaintings(loaded: LoadedRecipe): IngredientArtId[] {
  if (!isShown(loaded)) return []
  return loaded.recipe.ingredients.flatMap((line) => ingredientPainting(line) ?? [])
}
