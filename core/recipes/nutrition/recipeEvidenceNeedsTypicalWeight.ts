/*
 * Answers from the saved match alone, without calculating any nutrients. Guard clauses first
 * settle the lines for which the question doesn't arise, such as ranges or foods that already have
 * a typical weight, and a conversion to grams decides the rest.
 */
import { hasUnsupportedAmountText } from '../amounts/amountText'
import { convertRecipeQuantity, recipeCountGrams } from '../amounts/convertRecipeQuantity'
import type { IngredientLine, NutritionEvidence } from '../records/recordContents'

/** Whether the nutrients of an automatically matched food are unknown because the weight of one piece is missing. */
export function recipeEvidenceNeedsTypicalWeight(
  { text, amount, preparation }: Pick<IngredientLine, 'text' | 'amount' | 'preparation'>,
  { food, foodOrigin, included }: NutritionEvidence,
): boolean {
  if (foodOrigin !== 'automatic' || !included || food.type !== 'usda' || !food.record) return false
  if (food.typicalGramsEach || food.weightAsked || food.matchingPortion) return false

  const { value, upperValue, unit, expression, volumeConvention } = amount
  const isOneMeasure = !expression || expression.kind === 'measure'
  if (value === null || upperValue !== null || !isOneMeasure) return false
  // An amount with an expression is judged by its qualifiers, one without by its text.
  const saysMore = expression ? expression.qualifiers?.length : hasUnsupportedAmountText(amount)
  if (saysMore) return true
  // "2 onions, 400 g" already includes the weight.
  if (!unit) return !/\d/.test(preparation ?? '') && recipeCountGrams(food.record, text) === null
  const weighed = { amount: value, unit, to: 'g', food: food.record, volumeConvention }
  // Null means that neither the unit nor the food's own portions lead to grams.
  return convertRecipeQuantity(weighed) === null
}
