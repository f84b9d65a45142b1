import {
  recipeFoodPortionMatchesIngredient,
  recipeFoodPortionMatchesUnit,
} from '@fendles/core/recipes/amounts/foodPortions'
import { namedBy } from '@fendles/core/recipes/amounts/namedBy'
import { recipeIngredientPresentation } from '@fendles/core/recipes/amounts/recipeIngredientPresentation'
import { typicalGramsEach } from '@fendles/core/recipes/nutrition/typicalWeight'
import type { FoodRecord, IngredientLine } from '@fendles/core/recipes/records/recordContents'
import type { FoodMatch } from '@fendles/core/wire/recipes'
import { nextTurn } from '../../jobs/nextTurn'
import type { Foods } from './foods'

const LINES_AT_ONCE = 100
/** Longer lines name nothing after that. */
const MAX_LINE_LENGTH = 200

/** The food of each ingredient that names one. A recipe can have thousands, and others don't wait. */
export async function foodMatches(
  ingredients: readonly IngredientLine[],
  foods: Foods,
): Promise<FoodMatch[]> {
  const matches: FoodMatch[] = []
  for (const [index, ingredient] of ingredients.entries()) {
    if (index % LINES_AT_ONCE === LINES_AT_ONCE - 1) await nextTurn()
    const { id: ingredientId, amount } = ingredient
    const text = ingredient.text.slice(0, MAX_LINE_LENGTH)
    const { name } = recipeIngredientPresentation({ text, amount, formatted: '' })
    const found = namedBy(name, foods.byName)
    if (ingredientId === null || !found) continue
    const { named: food, isExact } = found
    const portionIndex = portionFor(ingredient, food)
    const each = typicalGramsEach({ text, amount }, food)
    matches.push({
      ingredientId,
      index,
      food,
      ...(portionIndex >= 0 && { portionIndex }),
      ...(each && { typicalGramsEach: each }),
      ...(!isExact && { standIn: true }),
    })
  }
  return matches
}

/** A spoon is best weighed by a spoon, and else by a cup. */
function portionFor(ingredient: IngredientLine, food: FoodRecord): number {
  const { unit } = ingredient.amount
  const exact = food.portions.findIndex((portion) =>
    recipeFoodPortionMatchesUnit(unit, portion.unit),
  )
  if (exact >= 0) return exact
  return food.portions.findIndex((portion) =>
    recipeFoodPortionMatchesIngredient(ingredient, food, portion),
  )
}
