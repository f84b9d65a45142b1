import { recipeCountGrams } from '../amounts/convertRecipeQuantity'
import { recipeIngredientPresentation } from '../amounts/recipeIngredientPresentation'
import { RECIPE_VOLUME_UNITS, recipeUnitName } from '../amounts/recipeUnits'
import type { ChosenFood, FoodRecord, IngredientLine } from '../records/recordContents'

/**
 * Guesses the weight of one piece if `recipeCountGrams` doesn't know it. For "2 salmon", this is
 * the weight of a fillet, because the food's `portions` contain "fillet" but not "salmon".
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
