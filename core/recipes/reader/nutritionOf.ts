import { type RecipeNutrition, recipeNutrition } from '../nutrition/recipeNutrition'
import { pageSelection } from '../shown/pageServings'
import { cookFoods } from './cookFoods'
import type { ReadyRecipe } from './loadRecipe'

/** Estimates the nutrients of a recipe, with the servings shown or cooked. */
export function nutritionOf(loaded: ReadyRecipe): RecipeNutrition {
  const { recipe, session } = loaded
  const foods = cookFoods(loaded, recipe.ingredients, session?.sessionChanges ?? [])
  return recipeNutrition({
    recipe,
    selection: session ?? pageSelection(loaded),
    evidence: new Map(
      foods.flatMap(({ ingredientId, evidence }) => (evidence ? [[ingredientId, evidence]] : [])),
    ),
    measurements: new Map(
      foods.flatMap(({ ingredientId, measurement }) =>
        measurement ? [[ingredientId, measurement]] : [],
      ),
    ),
  })
}
