import { type RecipeNutrition, recipeNutrition } from '../nutrition/recipeNutrition'
import { pageSelection } from '../shown/pageServings'
import { cookFoods } from './cookFoods'
import type { ReadyRecipe } from './loadRecipe'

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
