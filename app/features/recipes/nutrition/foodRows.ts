import { NOT_SCALED } from '@fendles/core/recipes/amounts/scaledWords'
import { leftOutReason } from '@fendles/core/recipes/nutrition/nutritionBasisLines'
import type { LeftOut, RecipeNutrition } from '@fendles/core/recipes/nutrition/recipeNutrition'
import { cookFoods } from '@fendles/core/recipes/reader/cookFoods'
import type { ReadyRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import type { ChosenFood, IngredientLine } from '@fendles/core/recipes/records/recordContents'
import { buildIngredients, type RowOptions } from '@fendles/core/recipes/shown/ingredientRows'
import { startWithCapital } from '@fendles/core/values/startWithCapital'

/** An ingredient, and what the estimate takes it for. */
export type FoodRow = {
  ingredient: IngredientLine & { id: string }
  /** "2 tbsp olive oil" */
  written: string
  name: string
  /** Null where none is found, or it isn't to count. */
  food: Exclude<ChosenFood, { type: 'unknown' }> | null
  /** As the page shows the recipe; null where it isn't known. */
  grams: number | null
  /** Why it doesn't count, also in words. */
  why: LeftOut['why'] | null
  leftOut: string | null
  /** What only the person can tell, for it to count. */
  asks: 'food' | 'weight' | null
}

/** Each ingredient that the estimate looks at. Those that need the person come first. */
export function foodRows(
  recipe: ReadyRecipe,
  estimate: RecipeNutrition,
  options: RowOptions,
): FoodRow[] {
  const lines = recipe.recipe.ingredients
  const foods = cookFoods(recipe, lines, [])
  const shown = buildIngredients(recipe, options)
  const rows = lines.flatMap((ingredient): FoodRow[] => {
    const { id } = ingredient
    const out = estimate.leftOut.find(({ ingredientId }) => ingredientId === id)
    const weight = id === null ? undefined : estimate.weights.get(id)
    // Others aren't counted: what one may leave out, and the parts of the dish.
    if (id === null || (!out && weight === undefined)) return []
    const row = shown.find((one) => one.kind === 'ingredient' && one.key === id)
    const { amount, name, isFixed } =
      row?.kind === 'ingredient' ? row : { amount: '', name: ingredient.text, isFixed: false }
    const remarks = [ingredient.optional && 'optional', isFixed && NOT_SCALED].filter(Boolean)
    const food = foods.find(({ ingredientId }) => ingredientId === id)?.evidence?.food
    return [
      {
        ingredient: { ...ingredient, id },
        written: [startWithCapital(`${amount} ${name}`.trim()), ...remarks].join(', '),
        name,
        food: food && food.type !== 'unknown' ? food : null,
        grams: weight ?? null,
        why: out?.why ?? null,
        leftOut: out ? startWithCapital(leftOutReason(out.why)) : null,
        asks: (out && !out.isSlight && ASKED[out.why]) || null,
      },
    ]
  })
  return rows.toSorted((a, b) => Number(b.asks !== null) - Number(a.asks !== null))
}

const ASKED: Partial<Record<string, FoodRow['asks']>> = { no_food: 'food', no_weight: 'weight' }

export function foodLabel(food: NonNullable<FoodRow['food']>): string {
  return food.type === 'package' ? food.label : (food.record?.name ?? '')
}
