import { isPositive } from '../../values/isPositive'
import {
  recipeAmountHasNumber,
  recipeLineHoldsUnscalableQuantity,
} from '../amounts/amountQuestions'
import { recipeAmountWords } from '../amounts/amountText'
import { recipeFoodPortionUnit } from '../amounts/foodPortions'
import { recipeIngredientPresentation } from '../amounts/recipeIngredientPresentation'
import { recipeLineNamesAnotherPart } from '../amounts/recipeLineNamesAnotherPart'
import { findAmounts, scaleAmountsInText } from '../amounts/scaleAmountsInText'
import { holdsNumeral } from '../amounts/writtenNumbers'
import type {
  Amount,
  ChosenFood,
  FoodRecord,
  IngredientLine,
  IngredientMeasurement,
  NutritionEvidence,
  Portion,
  RecipeSelection,
} from '../records/recordContents'
import { lineScale } from '../shown/lineScale'
import {
  calculateRecipeNutrition,
  type NutritionTotals,
  type WeighedFood,
} from './calculateRecipeNutrition'
import { type Weight, weighIngredient } from './weighIngredient'
import { writtenWeight } from './writtenWeight'

export const RECIPE_NO_AMOUNTS_REASON = 'This recipe gives no amounts.'

const TO_TASTE =
  /,?\s*\b(?:to taste|as (?:needed|required)|(?:to|for) (?:serve|serving|garnish))\b/i

/** Foods with fewer calories per 100 g, such as salt, herbs and lemon juice, count as seasoning. */
const MAX_SEASONING_KCAL = 50

/** A larger weight of one ingredient is treated as a typing error. */
const MAX_GRAMS = 1e7

type Why = 'to_taste' | 'no_food' | 'no_weight' | 'marked_unknown' | 'no_amount'

export type LeftOut = {
  ingredientId: string | null
  text: string
  why: Why
  /** Whether it is an unmeasured seasoning, such as a pinch of salt, which hardly changes the estimate. */
  isSlight: boolean
}

/** What an estimate leaves out and assumes. */
export type NutritionBasis = {
  leftOut: LeftOut[]
  /** Ingredients without a weight, such as "2 eggs", for which a typical weight per piece was used. */
  typicalWeights: string[]
  /** Ingredients that aren't in the food database, with the most similar food used instead. */
  standIns: { text: string; food: string }[]
  /** Ingredients whose amounts can't be multiplied, so the amounts in the recipe are used. */
  notScaled: string[]
}

export type RecipeNutrition = NutritionBasis & {
  /** Grams in the whole batch, by ingredient id. */
  weights: ReadonlyMap<string, number>
} & (
    | ({ status: 'ready'; upper?: NutritionTotals } & NutritionTotals)
    | { status: 'incomplete'; reason: string }
  )

type Context = {
  recipe: { ingredients: readonly IngredientLine[]; yield: number | null }
  selection: Pick<RecipeSelection, 'portion' | 'cookingServings' | 'batchScale' | 'finishedWeight'>
  /** The food that each ingredient was matched to, by ingredient id. Without outdated matches. */
  evidence: ReadonlyMap<string, NutritionEvidence>
  measurements: ReadonlyMap<string, IngredientMeasurement>
}

export function recipeNutrition({
  recipe,
  selection,
  evidence,
  measurements,
}: Context): RecipeNutrition {
  const basis: NutritionBasis = { leftOut: [], typicalWeights: [], standIns: [], notScaled: [] }
  const weights = new Map<string, number>()
  const lower: WeighedFood[] = []
  const upper: WeighedFood[] = []
  for (const line of recipe.ingredients) {
    const id = line.id ?? ''
    const saved = evidence.get(id)
    if (!isIncluded(line, saved) || recipeLineNamesAnotherPart(recipe.ingredients, line)) continue
    const weighed = weighedFood(line, saved, measurements.get(id))
    const scale = lineScale(line, selection.batchScale)
    const text = scaleAmountsInText(nameOf(line), { scale, locale: 'en-US' }, line)
    if (weighed.weight) weights.set(id, weighed.weight.grams * scale)
    if ('why' in weighed) {
      const { why } = weighed
      const isSlight = !isMeasured(line.amount) && isSeasoning(saved)
      basis.leftOut.push({ ingredientId: line.id, text, why, isSlight })
      continue
    }
    const { weight, per100g, standIn } = weighed
    lower.push({ per100g, grams: weight.grams * scale })
    upper.push({ per100g, grams: weight.upperGrams * scale })
    if (scale !== selection.batchScale) basis.notScaled.push(text)
    if (weight.isTypical) basis.typicalWeights.push(text)
    if (standIn) basis.standIns.push({ text, food: standIn })
  }

  const amounts = recipe.ingredients.map(({ amount }) => amount)
  if (amounts.length > 0 && amounts.every(hasNoAmountAtAll) && lower.length === 0)
    return { status: 'incomplete', reason: RECIPE_NO_AMOUNTS_REASON, ...basis, weights }
  const batch = batchOf(recipe.yield, selection)
  const totals = calculateRecipeNutrition(lower, batch)
  if (totals.status !== 'ready')
    return { status: 'incomplete', reason: totals.reason, ...basis, weights }
  const isRange = upper.some(({ grams }, index) => grams !== lower[index]?.grams)
  const upperTotals = isRange ? calculateRecipeNutrition(upper, batch) : null
  return {
    ...totals,
    ...basis,
    weights,
    ...(upperTotals?.status === 'ready' && { upper: upperTotals }),
  }
}

/** Whether the amount contains a number: "2 cups", "1-2 tins". */
function isMeasured(amount: Amount): boolean {
  return recipeAmountHasNumber(amount) || holdsNumeral(wordsOf(amount))
}

/** Whether the amount is part of the name: "Juice of 2 lemons", "Saft von 2 Zitronen". */
function isMeasuredInName(line: IngredientLine): boolean {
  return recipeLineHoldsUnscalableQuantity(line) || findAmounts(line.text, line).length > 0
}

/** Whether there is no amount at all, not even "a pinch". */
function hasNoAmountAtAll(amount: Amount): boolean {
  return !recipeAmountHasNumber(amount) && wordsOf(amount).trim() === ''
}

function isIncluded({ optional }: IngredientLine, saved: NutritionEvidence | undefined): boolean {
  return saved?.included ?? !optional
}

/**
 * Whether people usually add the food without measuring it. Spices are recognized by having a weight per teaspoon but
 * none per cup, herbs by having few calories.
 */
function isSeasoning(saved: NutritionEvidence | undefined): boolean {
  const per100g = saved && nutrientsOf(saved.food)
  if (!per100g || saved.food.type !== 'usda') return false
  const units = saved.food.record?.portions.map(({ unit }) => recipeFoodPortionUnit(unit)) ?? []
  const isSpice = units.includes('tsp') && !units.includes('cup')
  return isSpice || (per100g.calories ?? MAX_SEASONING_KCAL) < MAX_SEASONING_KCAL
}

type Found =
  | { weight: Weight | null; why: Why }
  | { weight: Weight; per100g: FoodRecord['per100g']; standIn: string | null }

function weighedFood(
  line: IngredientLine,
  saved: NutritionEvidence | undefined,
  measurement: IngredientMeasurement | undefined,
): Found {
  if (!measurement && !isMeasured(line.amount) && !isMeasuredInName(line))
    return { weight: null, why: isToTaste(line) ? 'to_taste' : 'no_amount' }
  const food = saved?.food.type === 'usda' ? saved.food : null
  const weight = weightOf(line, food, measurement)
  if (saved?.food.type === 'unknown' && saved.foodOrigin === 'person')
    return { weight, why: 'marked_unknown' }
  const per100g = saved && nutrientsOf(saved.food)
  if (!per100g) return { weight, why: 'no_food' }
  if (!weight) return { weight, why: 'no_weight' }
  return { weight, per100g, standIn: food?.standIn ? (food.record?.name ?? null) : null }
}

function weightOf(
  line: IngredientLine,
  food: Extract<ChosenFood, { type: 'usda' }> | null,
  measurement: IngredientMeasurement | undefined,
): Weight | null {
  const given = measurement ? measuredWeight(line, measurement) : writtenWeight(line)
  const weight = given
    ? { ...given, isTypical: false }
    : weighIngredient({ name: nameOf(line), amount: line.amount }, food)
  return weight && isPositive(weight.upperGrams) && weight.upperGrams <= MAX_GRAMS ? weight : null
}

function isToTaste({ amount, text, preparation }: IngredientLine): boolean {
  return !hasNoAmountAtAll(amount) || TO_TASTE.test(`${text}, ${preparation ?? ''}`)
}

/** Null unless all four main values are known, because the whole estimate would be wrong without them. */
function nutrientsOf(food: ChosenFood): FoodRecord['per100g'] | null {
  if (food.type === 'unknown') return null
  if (food.type === 'usda') {
    const { calories, protein, carbs, fat } = food.record?.per100g ?? {}
    const isKnown = [calories, protein, carbs, fat].every((figure) => (figure ?? -1) >= 0)
    return isKnown ? (food.record?.per100g ?? null) : null
  }
  const per100g = (perServing: number) => (perServing * 100) / food.servingGrams
  return {
    calories: per100g(food.calories),
    protein: per100g(food.protein),
    carbs: per100g(food.carbs),
    fat: per100g(food.fat),
  }
}

/** The weight for the recipe as written. It may have been measured for another batch size. */
function measuredWeight(
  line: IngredientLine,
  { measurement, batchScale }: IngredientMeasurement,
): { grams: number; upperGrams: number } {
  const grams = measurement.grams / lineScale(line, batchScale)
  return { grams, upperGrams: grams }
}

function batchOf(servingsMade: number | null, selection: Context['selection']) {
  const { batchScale, finishedWeight } = selection
  const made = servingsMade !== null && servingsMade > 0 ? servingsMade : null
  const cookingServings = selection.cookingServings ?? (made && made * batchScale)
  const defaultPortion: Portion =
    made && cookingServings
      ? { kind: 'servings', amount: Math.min(1, cookingServings) }
      : { kind: 'batch', amount: 1 }
  return {
    portion: selection.portion ?? defaultPortion,
    originalServings: made,
    cookingServings,
    batchScale,
    finishedWeightGrams: finishedWeight?.grams ?? null,
  }
}

function wordsOf({ expression, text }: Amount): string {
  return recipeAmountWords(expression?.kind === 'unknown' ? expression.text : text)
}

function nameOf({ text, amount }: IngredientLine): string {
  const { name } = recipeIngredientPresentation({ text, amount, formatted: amount.text })
  return name.replace(TO_TASTE, '') || name
}
