import { isPositive } from '../../values/isPositive'
import type { QuantityExpression, QuantityPart } from '../records/recordContents'
import { convertRecipeQuantity } from './convertRecipeQuantity'

/** The measures of an expression, in the order of its words. */
export function expressionParts(expression: QuantityExpression): QuantityPart[] {
  switch (expression.kind) {
    case 'measure':
      return [expression.part]
    case 'range':
      return expression.upper ? [expression.lower, expression.upper] : [expression.lower]
    case 'sum':
      return expression.parts
    case 'package':
      return [expression.count, expression.size]
    case 'unknown':
      return []
  }
}

/** Scales an expression to other servings. Returns null if it can't be scaled. */
export function scaleRecipeExpression(
  expression: QuantityExpression,
  factor: number,
): QuantityExpression | null {
  if (expression.kind === 'unknown' || !isPositive(factor)) return null
  const scaled = multiply(expression, (part) => ({ ...part, value: part.value * factor }))
  return expressionParts(scaled).every(({ value }) => isPositive(value)) ? scaled : null
}

/**
 * Adds up measures such as "1 lb 5 oz" or "455 g + 140 g". A cup and two spoons are measured separately, so they stay
 * apart.
 */
export function addUpMeasures(expression: QuantityExpression): QuantityExpression {
  if (expression.kind !== 'sum' || expression.extra) return expression
  const to = expression.parts[0]?.unit ?? ''
  let value = 0
  for (const part of expression.parts) {
    const result = convertRecipeQuantity({ amount: part.value, unit: part.unit ?? '', to })
    if (result.status !== 'converted') return expression
    value += result.amount
  }
  const { qualifiers } = expression
  return { kind: 'measure', part: { value, unit: to || null, text: '' }, qualifiers }
}

function multiply(
  expression: Exclude<QuantityExpression, { kind: 'unknown' }>,
  times: (part: QuantityPart) => QuantityPart,
): QuantityExpression {
  switch (expression.kind) {
    case 'measure':
      return { ...expression, part: times(expression.part) }
    case 'range': {
      const { lower, upper } = expression
      return { ...expression, lower: times(lower), upper: upper && times(upper) }
    }
    case 'sum':
      return { ...expression, parts: expression.parts.map(times) }
    case 'package':
      // More servings need more cans, not larger ones.
      return { ...expression, count: times(expression.count) }
  }
}
