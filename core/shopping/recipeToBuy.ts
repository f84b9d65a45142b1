import { readOlderIngredient } from '../recipes/older/olderIngredient'
import { ingredientNameOf } from '../recipes/shown/ingredientRows'
import type { ShownRecipe } from '../recipes/shown/shownRecipe'
import type { RecipeToBuy } from './recipesOnList'
import { toShoppingItem } from './toShoppingItem'

export function recipeToBuy({ status, recipeId, recipe, context }: ShownRecipe) {
  const ingredients =
    status === 'legacy'
      ? recipe.ingredients.map((line) => readOlderIngredient(line, null))
      : recipe.ingredients
  return {
    recipeId,
    title: context.name,
    baseServings: recipe.yield,
    ingredients: ingredients.map((line, index) => ({
      ...line,
      // The same as the key of the ingredient's row in `buildIngredients`.
      id: line.id ?? String(index),
      // Includes the preparation, because "from 400 g tins" means that the amount can't be scaled.
      text: [line.text, line.preparation].filter(Boolean).join(', '),
      ...toShoppingItem({ ...line, name: ingredientNameOf(line) }),
    })),
  } satisfies RecipeToBuy
}
