import { recipeCountGrams } from '../amounts/convertRecipeQuantity'
import { recipeIngredientPresentation } from '../amounts/recipeIngredientPresentation'
import { RECIPE_VOLUME_UNITS, recipeUnitName } from '../amounts/recipeUnits'
import type { ChosenFood, FoodRecord, IngredientLine } from '../records/recordContents'

/**
 * The typical weight of one piece of a counted ingredient. Undefined if the ingredient isn't counted, if the food has a
 * portion with the ingredient's own name, or if the food only has portions by volume.
 */
export function typicalGramsEach(
  { text, amount }: Pick<IngredientLine, 'text' | 'amount'>,
  food: FoodRecord,
): number | undefined {
  const { name } = recipeIngredientPresentation({ text, amount, formatted: '' })
  const isCount = amount.value !== null && amount.unit === null
  if (!isCount || recipeCountGrams(food, name) !== null) return undefined
  return food.portions.find(({ unit }) => !RECIPE_VOLUME_UNITS.has(recipeUnitName(unit)))?.grams
}

export function withTypicalWeight(food: ChosenFood, ingredient: IngredientLine): ChosenFood {
  if (food.type !== 'usda' || !food.record || food.typicalGramsEach) return food
  const each = typicalGramsEach(ingredient, food.record)
  return each ? { ...food, typicalGramsEach: each } : food
}
