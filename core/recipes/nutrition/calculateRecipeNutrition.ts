import { isPositive } from '../../values/isPositive'
import type { FoodRecord, Portion } from '../records/recordContents'
import { LABEL_NUTRIENTS, type LabelNutrient } from './labelNutrients'

const MAIN_NUTRIENTS = ['calories', 'protein', 'carbs', 'fat'] as const

/** In kcal or grams. Larger totals are treated as a typing error. */
const MAX_TOTAL = 1e9

type MainNutrients = Record<(typeof MAIN_NUTRIENTS)[number], number>

export type WeighedFood = { grams: number; per100g: FoodRecord['per100g'] }

/** How much of the recipe is cooked at once, and how much of that the person eats (`portion`). */
type Batch = {
  portion: Portion
  originalServings: number | null
  cookingServings: number | null
  batchScale: number
  finishedWeightGrams: number | null
}

export type NutritionTotals = {
  batch: MainNutrients
  /** For the portion that the person eats. */
  nutrients: MainNutrients
  /** Other nutrients in the batch, if every food has a value for them. */
  extras: Partial<Record<LabelNutrient, number>>
  batchGrams: number
}

type NutritionResult =
  ({ status: 'ready' } & NutritionTotals) | { status: 'invalid' | 'incomplete'; reason: string }

export function calculateRecipeNutrition(
  foods: readonly WeighedFood[],
  batch: Batch,
): NutritionResult {
  const problem = batchProblem(batch)
  if (problem) return problem
  if (foods.length === 0) return incomplete('No ingredients are available for calculation.')

  const { portion } = batch
  const share = portion.amount / (wholeOf(batch) ?? 1)
  const totals = mainNutrientsOf((nutrient) => total(foods, nutrient))
  const nutrients = mainNutrientsOf((nutrient) => totals[nutrient] * share)
  const unknown = MAIN_NUTRIENTS.find((nutrient) => Number.isNaN(totals[nutrient]))
  if (unknown) return incomplete(`An ingredient has no ${unknown} value.`)
  if (Object.values(totals).some((amount) => amount > MAX_TOTAL))
    return invalid('These amounts cannot be calculated.')

  const extras = LABEL_NUTRIENTS.map(
    (nutrient) => [nutrient, total(foods, nutrient)] as const,
  ).filter(([, amount]) => Number.isFinite(amount))
  return {
    status: 'ready',
    batch: totals,
    nutrients,
    extras: Object.fromEntries(extras),
    batchGrams: foods.reduce((sum, { grams }) => sum + grams, 0),
  }
}

function batchProblem(batch: Batch): NutritionResult | null {
  const { portion, originalServings, cookingServings, batchScale, finishedWeightGrams } = batch
  if (!isPositive(portion.amount)) return invalid('Enter a portion greater than zero.')
  const knowsServings = isPositive(originalServings) && isPositive(cookingServings)
  if (portion.kind === 'servings' && !knowsServings)
    return incomplete('The recipe yield is needed.')
  if (!isPositive(batchScale)) return invalid('Enter a batch scale greater than zero.')
  if (cookingServings !== null && !isPositive(cookingServings))
    return invalid('Enter a batch size greater than zero.')
  if (portion.kind === 'grams' && !isPositive(finishedWeightGrams))
    return incomplete('Measure the finished batch first.')
  if (portion.amount > (wholeOf(batch) ?? 0))
    return invalid('The portion is larger than the batch.')

  const difference = knowsServings ? Math.abs(batchScale - cookingServings / originalServings) : 0
  // Rounding can make the last digits differ.
  return difference > Number.EPSILON * Math.max(1, batchScale)
    ? invalid('The batch size and scale do not agree.')
    : null
}

/** The size of the whole batch, in the unit that the portion is measured in. */
function wholeOf({ portion, cookingServings, finishedWeightGrams }: Batch): number | null {
  if (portion.kind === 'batch') return 1
  return portion.kind === 'servings' ? cookingServings : finishedWeightGrams
}

/** NaN if one of the foods has no value for the nutrient. */
function total(foods: readonly WeighedFood[], nutrient: string): number {
  return foods.reduce((sum, { grams, per100g }) => {
    const value = per100g[nutrient] ?? Number.NaN
    return sum + (value >= 0 ? (value * grams) / 100 : Number.NaN)
  }, 0)
}

function mainNutrientsOf(
  amountOf: (nutrient: (typeof MAIN_NUTRIENTS)[number]) => number,
): MainNutrients {
  return {
    calories: amountOf('calories'),
    protein: amountOf('protein'),
    carbs: amountOf('carbs'),
    fat: amountOf('fat'),
  }
}

function invalid(reason: string): NutritionResult {
  return { status: 'invalid', reason }
}

function incomplete(reason: string): NutritionResult {
  return { status: 'incomplete', reason }
}
