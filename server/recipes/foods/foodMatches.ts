/*
 * Matches the lines of a recipe with foods from `foods.byName`. Each line is reduced to the name
 * of its ingredient, which is looked up in the map, and the food found then gives the portion and
 * the typical weight. Lines without an id or a known food are left out, so `index` is the line's
 * position in `ingredients`, not in the result.
 */
import { findNameAtEnd } from '@fendles/core/recipes/amounts/findNameAtEnd'
import { recipeFoodPortionMatchesUnit } from '@fendles/core/recipes/amounts/foodPortions'
import { recipeIngredientPresentation } from '@fendles/core/recipes/amounts/recipeIngredientPresentation'
import { recipeFoodPortionMatchesIngredient } from '@fendles/core/recipes/nutrition/portionMatches'
import { typicalGramsEach } from '@fendles/core/recipes/nutrition/typicalWeight'
import type { FoodRecord, IngredientLine } from '@fendles/core/recipes/records/recordContents'
import type { FoodMatch } from '@fendles/core/wire/recipes'
import { nextTurn } from '../../jobs/nextTurn'
import type { Foods } from './foods'

const MAX_LINES_PER_TURN = 100
const MAX_LINE_LENGTH = 200

/** Pauses regularly to let other requests run, because a recipe can have hundreds of lines. */
export async function foodMatches(
  ingredients: readonly IngredientLine[],
  foods: Foods,
): Promise<FoodMatch[]> {
  const matches: FoodMatch[] = []
  for (const [index, ingredient] of ingredients.entries()) {
    // The first pause comes at index 99 and the next at 199, so a recipe of up to 99 lines is
    // matched without one.
    if (index % MAX_LINES_PER_TURN === MAX_LINES_PER_TURN - 1) await nextTurn()
    const { id: ingredientId, amount } = ingredient
    const text = ingredient.text.slice(0, MAX_LINE_LENGTH)
    const { name } = recipeIngredientPresentation({ text, amount, formatted: '' })
    const found = findNameAtEnd(name, foods.byName)
    if (ingredientId === null || !found) continue
    const { named: food, isExact } = found
    const portionIndex = findPortionIndex(ingredient, food)
    const each = typicalGramsEach({ text, amount }, food)
    // Portion 0 is valid, hence `>= 0`. Spreading `false` adds no field.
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

/** Finds a portion in the ingredient's unit, or one that fits, such as cups for tablespoons. */
function findPortionIndex(ingredient: IngredientLine, food: FoodRecord): number {
  const { unit } = ingredient.amount
  // Looks through all portions for the unit itself first, since a portion that merely fits may be
  // listed earlier.
  const exact = food.portions.findIndex((portion) =>
    recipeFoodPortionMatchesUnit(unit, portion.unit),
  )
  if (exact >= 0) return exact
  return food.portions.findIndex((portion) =>
    recipeFoodPortionMatchesIngredient(ingredient, food, portion),
  )
}
