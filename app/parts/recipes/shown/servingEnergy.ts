import type { NutritionTotals } from '@fendles/core/recipes/nutrition/calculateRecipeNutrition'
import type { LabelNutrient } from '@fendles/core/recipes/nutrition/labelNutrients'
import type { RecipeNutrition } from '@fendles/core/recipes/nutrition/recipeNutrition'
import { changesOf } from '@fendles/core/recipes/reader/guardedChange'
import type { ReadyRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { nutritionOf } from '@fendles/core/recipes/reader/nutritionOf'
import { withValidFinishedWeight } from '@fendles/core/recipes/records/recipeCookingVersion'
import { pageSelection, pageServings } from '@fendles/core/recipes/shown/pageServings'
import { shareOf } from './portions'

export type Nutrients = NutritionTotals['batch'] & Partial<Record<LabelNutrient, number>>

export type DishNutrients = {
  nutrients: Nutrients
  /** The upper end, if amounts are ranges. */
  upper: Nutrients | null
  grams: number
  /** Whether `grams` is the weight of the finished dish and not that of the ingredients. */
  isCooked: boolean
}

export function batchNutrition(
  recipe: ReadyRecipe,
  estimate: RecipeNutrition,
): DishNutrients | null {
  if (estimate.status !== 'ready') return null
  const { finishedWeight } = withValidFinishedWeight(pageSelection(recipe), changesOf(recipe))
  const { upper } = estimate
  return {
    nutrients: { ...estimate.extras, ...estimate.batch },
    upper: upper ? { ...upper.extras, ...upper.batch } : null,
    grams: finishedWeight?.grams ?? estimate.batchGrams,
    isCooked: finishedWeight !== null,
  }
}

export function scaleNutrition(
  { nutrients, upper, grams, isCooked }: DishNutrients,
  factor: number,
): DishNutrients {
  const scaled = (amounts: Nutrients) =>
    Object.fromEntries(
      Object.entries(amounts).map(([nutrient, amount]) => [nutrient, amount * factor]),
    ) as Nutrients
  return {
    nutrients: scaled(nutrients),
    upper: upper && scaled(upper),
    grams: grams * factor,
    isCooked,
  }
}

/**
 * A range narrower than this, relative to its upper end, is shown as one number: no estimate is as exact as "370–371".
 */
const MIN_RANGE_SHARE = 0.02

/** "520" or "480–560", with a "+" if a left-out ingredient could make a real difference. */
export function energyWording(
  { nutrients, upper }: Pick<DishNutrients, 'nutrients' | 'upper'>,
  { leftOut }: Pick<RecipeNutrition, 'leftOut'>,
): string {
  const [least = 0, most = 0] = [nutrients, upper ?? nutrients].map(({ calories }) =>
    Math.round(calories),
  )
  const isRange = most - least > MIN_RANGE_SHARE * most
  const range = isRange ? `${least}–${most}` : String(least)
  return leftOut.every(({ isSlight }) => isSlight) ? range : `${range}+`
}

export function servingEnergy(recipe: ReadyRecipe): string | null {
  const estimate = nutritionOf(recipe)
  const batch = batchNutrition(recipe, estimate)
  const share = shareOf('one', pageServings(recipe).servings)
  return batch && share ? energyWording(scaleNutrition(batch, share), estimate) : null
}
