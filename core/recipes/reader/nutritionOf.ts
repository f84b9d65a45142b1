import { type RecipeNutrition, recipeNutrition } from '../nutrition/recipeNutrition'
import { pageSelection } from '../shown/pageServings'
import { cookFoods } from './cookFoods'
import type { ReadyRecipe } from './loadRecipe'

export function nutritionOf(loaded: ReadyRecipe): RecipeNutrition {
  const foods = cookFoods(loaded)
  return recipeNutrition({
    recipe: loaded.recipe,
    selection: pageSelection(loaded),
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
