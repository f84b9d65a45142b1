import { isPositive } from '../../values/isPositive'
import type { QuantityExpression, QuantityPart } from '../records/recordContents'
import { convertRecipeQuantity } from './convertRecipeQuantity'

/** An expression is an amount in parts, as in "1–2 cups", "1 lb 5 oz" and "2 × 400 g tins". */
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

/** Takes the parts in the order of `expressionParts`. Null if one is missing. */
export function withParts(
  expression: QuantityExpression,
  parts: readonly (QuantityPart | null)[],
): QuantityExpression | null {
  const [first, second] = parts
  if (!first || !parts.every((part) => part !== null)) return null
  switch (expression.kind) {
    case 'measure':
      return { ...expression, part: first }
    case 'range':
      return { ...expression, lower: first, upper: second }
    case 'sum':
      return { ...expression, parts: [...parts] }
    case 'package':
      return second ? { ...expression, count: first, size: second } : null
    case 'unknown':
      return null
  }
}

/** Null if the expression can't be scaled. */
export function scaleRecipeExpression(
  expression: QuantityExpression,
  factor: number,
): QuantityExpression | null {
  const parts = expressionParts(expression).map((part, index) => {
    // More servings need more cans, not larger ones.
    const isSize = expression.kind === 'package' && index === 1
    const value = isSize ? part.value : part.value * factor
    return isPositive(value) ? { ...part, value } : null
  })
  return isPositive(factor) ? withParts(expression, parts) : null
}

/**
 * Adds up measures such as "1 lb 5 oz" or "455 g + 140 g". Leaves "1 cup + 2 tbsp" unchanged, because it is easier to
 * measure that way.
 */
export function addUpMeasures(expression: QuantityExpression): QuantityExpression {
  if (expression.kind !== 'sum' || expression.extra) return expression
  const to = expression.parts[0]?.unit ?? ''
  let value = 0
  for (const part of expression.parts) {
    const converted = convertRecipeQuantity({ amount: part.value, unit: part.unit ?? '', to })
    if (converted === null) return expression
    value += converted
  }
  const { qualifiers } = expression
  return { kind: 'measure', part: { value, unit: to || null, text: '' }, qualifiers }
}
