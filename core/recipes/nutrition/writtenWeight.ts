/*
 * Searches a line's text and then its preparation for an amount that stands alone and converts to
 * grams without knowing the food. The first such amount wins, and a line already measured by mass
 * is not searched.
 */
import { amountUnits } from '../amounts/amountUnits'
import { convertRecipeQuantity } from '../amounts/convertRecipeQuantity'
import { amountAt } from '../amounts/readAmount'
import { measureKind } from '../amounts/recipeUnits'
import { findAmounts } from '../amounts/scaleAmountsInText'
import type { IngredientLine } from '../records/recordContents'

/** Accept "(about 280 g)", but not "(280 g cooked)". */
const ALONE_BEFORE = /(?:^|[(/;,])\s*(?:(?:about|around|roughly|approx\S*|ca\.?|~|≈)\s*)?$/i
const ALONE_AFTER = /^\s*(?:[)/;,]|$)/

/** The weight that the recipe gives next to another amount: "2 cups rice (280 g)". */
export function writtenWeight(line: IngredientLine): { grams: number; upperGrams: number } | null {
  if (amountUnits(line.amount).some((unit) => measureKind(unit) === 'mass')) return null
  for (const words of [line.text, line.preparation ?? '']) {
    for (const { start, end, packed } of findAmounts(words, line)) {
      // In "butter (10 g for the tin)", the words after "10 g" rule it out.
      const isAlone = ALONE_BEFORE.test(words.slice(0, start)) && ALONE_AFTER.test(words.slice(end))
      const amount = isAlone && !packed ? amountAt(`${words.slice(start, end)} .`)?.amount : null
      const grams = gramsOf(amount?.value, amount?.unit)
      // A single weight has no upper end, so both ends become equal.
      if (grams !== null)
        return { grams, upperGrams: gramsOf(amount?.upperValue, amount?.unit) ?? grams }
    }
  }
  return null
}

function gramsOf(value: number | null = null, unit: string | null = null): number | null {
  // Zero counts as no weight, so the search goes on.
  return value && unit ? convertRecipeQuantity({ amount: value, unit, to: 'g' }) : null
}
