import { measureKind } from '../recipes/amounts/recipeUnits'
import { scaleRecipeAmount } from '../recipes/amounts/scaleRecipeAmount'
import type { Amount } from '../recipes/records/recordContents'
import { isPositive } from '../values/isPositive'

/** Rounds up what shops only sell whole: 9⅙ onions, 1⅔ tins and 2⅓ cloves of garlic. */
export function roundUpPieces(amount: Amount): Amount {
  const { expression, unit, value, upperValue } = amount
  if (expression?.kind === 'package') {
    const { value: count } = expression.count
    return scaleRecipeAmount(amount, roundUp(count) / count) ?? amount
  }
  if (expression || measureKind(unit) || !isPositive(value)) return amount
  return { ...amount, value: roundUp(value), upperValue: upperValue && roundUp(upperValue) }
}

/** Multiplied numbers can be slightly too large: 3.0000000001 is 3. */
const roundUp = (count: number) => Math.ceil(count - 0.001)
