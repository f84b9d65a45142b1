import { hasUnsupportedAmountText } from '../recipes/amounts/amountText'
import { convertRecipeQuantity } from '../recipes/amounts/convertRecipeQuantity'
import { addUpMeasures } from '../recipes/amounts/quantityExpression'
import type { Amount } from '../recipes/records/recordContents'

type PlainAmount = Amount & { value: number }

export function amountInUnit(amount: Amount, unit: string | null): PlainAmount | null {
  const plain = plainAmount(amount)
  if (!plain) return null
  const { value, upperValue, unit: fromUnit, volumeConvention } = plain
  if (fromUnit === null || unit === null) return fromUnit === unit ? plain : null
  const convert = (quantity: number) =>
    convertRecipeQuantity({ amount: quantity, unit: fromUnit, to: unit, volumeConvention })
  const lower = convert(value)
  const upper = upperValue === null ? null : convert(upperValue)
  if (lower === null || (upperValue !== null && upper === null)) return null
  return { ...plain, value: lower, upperValue: upper, unit }
}

/** The amount as a number or range with an optional unit. Null for anything else, such as "2 × 400 g tins". */
export function plainAmount(amount: Amount): PlainAmount | null {
  const { volumeConvention, estimated } = amount
  // Adds up amounts such as "1 lb 2 oz".
  const expression = amount.expression && addUpMeasures(amount.expression)
  const others = { text: '', volumeConvention, ...(estimated && { estimated }) }
  if (expression?.kind === 'measure') {
    const { value, unit } = expression.part
    return { value, upperValue: null, unit, ...others }
  }
  if (expression?.kind === 'range' && expression.upper?.unit === expression.lower.unit) {
    const { lower, upper } = expression
    return { value: lower.value, upperValue: upper.value, unit: lower.unit, ...others }
  }
  const { value, upperValue, unit } = amount
  if (expression || value === null || hasUnsupportedAmountText(amount)) return null
  return { value, upperValue, unit, ...others }
}
