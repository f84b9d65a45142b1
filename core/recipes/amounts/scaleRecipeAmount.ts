import { isPositive } from '../../values/isPositive'
import type { Amount } from '../records/recordContents'
import { hasUnsupportedAmountText } from './amountText'
import { scaleRecipeExpression } from './quantityExpression'

/** Null if the amount can't be scaled, as in "to taste". */
export function scaleRecipeAmount(amount: Amount, factor: number): Amount | null {
  const { value, upperValue } = amount
  if (!isPositive(factor)) return null
  const scaled = {
    ...amount,
    value: value === null ? null : value * factor,
    upperValue: upperValue === null ? null : upperValue * factor,
  }
  if (amount.expression) {
    const expression = scaleRecipeExpression(amount.expression, factor)
    return expression && { ...scaled, expression }
  }
  const isRange = upperValue !== null
  const isScalable =
    isPositive(scaled.value) &&
    (!isRange || (isPositive(scaled.upperValue) && upperValue >= (value ?? 0)))
  return isScalable && !hasUnsupportedAmountText(amount) ? scaled : null
}
