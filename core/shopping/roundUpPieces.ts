import { isPackage } from '../recipes/amounts/countedUnits'
import { scaleRecipeAmount } from '../recipes/amounts/scaleRecipeAmount'
import type { Amount } from '../recipes/records/recordContents'
import { isPositive } from '../values/isPositive'

/** Rounds up what shops only sell whole: 9⅙ onions and 1⅔ tins. */
export function roundUpPieces(amount: Amount): Amount {
  const { expression, unit, value, upperValue } = amount
  if (expression?.kind === 'package') {
    const { value: count } = expression.count
    return scaleRecipeAmount(amount, roundUp(count) / count) ?? amount
  }
  if (expression || (unit !== null && !isPackage(unit)) || !isPositive(value)) return amount
  return { ...amount, value: roundUp(value), upperValue: upperValue && roundUp(upperValue) }
}

/** Multiplied numbers can be slightly too large: 3.0000000001 is 3. */
const roundUp = (count: number) => Math.ceil(count - 0.001)
