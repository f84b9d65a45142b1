import { recipeAmountUsesHousehold } from '@fendles/core/recipes/amounts/amountUnits'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { hasAmounts } from './amountLines'
import type { FoundIngredient } from './foundRecipe'
import { hasOvenTemperature, saysToCombine } from './kitchenWords'

const MIN_SPOONS = 2

/**
 * Shopping lists have no spoons, no oven's temperature and nothing to mix, so little else needs to be said about the
 * foods.
 */
export const isSurelyRecipe = (foods: readonly FoundIngredient[], method: string) =>
  hasSpoons(foods) || hasOvenTemperature(method) || (saysToCombine(method) && hasAmounts(foods))

const isMeasuredBySpoon = (line: FoundIngredient) =>
  recipeAmountUsesHousehold(readIngredient(line, 'metric').amount)

/** Yoghurt and cream are sold by the cup too. */
const isWholeCup = (line: FoundIngredient) => {
  const { unit, value } = readIngredient(line, 'metric').amount
  return unit === 'cup' && Number.isInteger(value)
}

/** Nobody shops by the spoon or half cup, so such a list belongs to a recipe, however little is said about cooking it. */
function hasSpoons(foods: readonly FoundIngredient[]): boolean {
  const measured = foods.filter(isMeasuredBySpoon)
  return measured.length >= Math.max(MIN_SPOONS, foods.length / 4) && !measured.every(isWholeCup)
}
