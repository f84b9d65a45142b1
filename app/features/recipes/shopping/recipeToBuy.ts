import type { SavedThing } from '@fendles/client/reads/savedThings'
import { readOlderIngredient } from '@fendles/core/recipes/older/olderIngredient'
import { ingredientNameOf } from '@fendles/core/recipes/shown/ingredientRows'
import type { ShownRecipe } from '@fendles/core/recipes/shown/shownRecipe'
import type { RecipeToBuy } from '@fendles/core/shopping/recipesOnList'
import { toShoppingItem } from '@fendles/core/shopping/toShoppingItem'

export function recipeToBuy(
  { status, recipe }: ShownRecipe,
  thing: Pick<SavedThing, 'thingId' | 'name'>,
): RecipeToBuy {
  const ingredients =
    status === 'legacy'
      ? recipe.ingredients.map((line) => readOlderIngredient(line, null))
      : recipe.ingredients
  return {
    recipeId: thing.thingId,
    title: thing.name,
    baseServings: recipe.yield,
    ingredients: ingredients.map((line, index) => ({
      // The same as the key of the ingredient's row in `buildIngredients`.
      id: line.id ?? String(index),
      // Includes the preparation, because "from 400 g tins" means that the amount can't be scaled.
      text: [line.text, line.preparation].filter(Boolean).join(', '),
      ...toShoppingItem({ ...line, name: ingredientNameOf(line) }),
    })),
  }
}
