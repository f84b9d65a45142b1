import { NOT_SCALED } from '@fendles/core/recipes/amounts/scaleAmountsInText'
import { leftOutReason } from '@fendles/core/recipes/nutrition/nutritionBasisLines'
import type { LeftOut, RecipeNutrition } from '@fendles/core/recipes/nutrition/recipeNutrition'
import { cookFoods } from '@fendles/core/recipes/reader/cookFoods'
import type { ReadyRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import type { ChosenFood, IngredientLine } from '@fendles/core/recipes/records/recordContents'
import { buildIngredients, type RowOptions } from '@fendles/core/recipes/shown/ingredientRows'
import { startWithCapital } from '@fendles/core/values/startWithCapital'

export type FoodRow = {
  ingredient: IngredientLine & { id: string }
  /** "2 tbsp olive oil" */
  ingredientText: string
  name: string
  /** Null if no food was found, or if the person marked it as unknown. */
  food: Exclude<ChosenFood, { type: 'unknown' }> | null
  /** The weight in the whole batch. Null if it isn't known. */
  grams: number | null
  /** Why the ingredient isn't included in the estimate. `reasonText` is the same in words. */
  why: LeftOut['why'] | null
  reasonText: string | null
  /** What the person has to enter before the ingredient can be included. */
  asks: 'food' | 'weight' | null
}

/** Ingredients that need an answer from the person come first. */
export function foodRows(
  recipe: ReadyRecipe,
  estimate: RecipeNutrition,
  options: RowOptions,
): FoodRow[] {
  const lines = recipe.recipe.ingredients
  const foods = cookFoods(recipe)
  const ingredientRows = buildIngredients(recipe, options)
  const rows = lines.flatMap((ingredient): FoodRow[] => {
    const { id } = ingredient
    const out = estimate.leftOut.find(({ ingredientId }) => ingredientId === id)
    const weight = id === null ? undefined : estimate.weights.get(id)
    // Skip what the estimate ignores: references to another part of the recipe, such as "the dough", and optional
    // ingredients whose food the person hasn't chosen.
    if (id === null || (!out && weight === undefined)) return []
    const row = ingredientRows.find((one) => one.kind === 'ingredient' && one.key === id)
    const { amount, name, isFixed } =
      row?.kind === 'ingredient' ? row : { amount: '', name: ingredient.text, isFixed: false }
    const remarks = [ingredient.optional && 'optional', isFixed && NOT_SCALED].filter(Boolean)
    const food = foods.find(({ ingredientId }) => ingredientId === id)?.evidence?.food
    return [
      {
        ingredient: { ...ingredient, id },
        ingredientText: [startWithCapital(`${amount} ${name}`.trim()), ...remarks].join(', '),
        name,
        food: food && food.type !== 'unknown' ? food : null,
        grams: weight ?? null,
        why: out?.why ?? null,
        reasonText: out ? startWithCapital(leftOutReason(out.why)) : null,
        // Unmeasured seasonings are "slight": they hardly change the estimate, so nothing is asked.
        asks: (out && !out.isSlight && ASKS_BY_REASON[out.why]) || null,
      },
    ]
  })
  return rows.toSorted((a, b) => Number(b.asks !== null) - Number(a.asks !== null))
}

const ASKS_BY_REASON: Partial<Record<string, FoodRow['asks']>> = {
  no_food: 'food',
  no_weight: 'weight',
}

export function foodLabel(food: NonNullable<FoodRow['food']>): string {
  return food.type === 'package' ? food.label : (food.record?.name ?? '')
}
