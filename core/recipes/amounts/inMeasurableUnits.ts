import type { QuantityExpression, QuantityPart, VolumeConvention } from '../records/recordContents'
import { convertRecipeQuantity } from './convertRecipeQuantity'
import { kitchenReading } from './kitchenNumbers'
import { recipeUnitName } from './recipeUnits'

const NEXT_SMALLER: ReadonlyMap<string, string> = new Map([
  ['gal', 'qt'],
  ['qt', 'cup'],
  ['pt', 'cup'],
  ['cup', 'tbsp'],
  ['fl oz', 'tbsp'],
  ['tbsp', 'tsp'],
  ['l', 'ml'],
  ['kg', 'g'],
  ['dl', 'ml'],
  ['cl', 'ml'],
])

/** A third of ¼ cup is 1⅓ tbsp. Nobody has a cup for it, and the nearest one is far too large. */
export function inMeasurableUnits(
  expression: QuantityExpression,
  volumeConvention: VolumeConvention | null,
): QuantityExpression {
  switch (expression.kind) {
    case 'measure':
      return { ...expression, part: inMeasurableUnit(expression.part, volumeConvention) }
    case 'range': {
      const lower = inMeasurableUnit(expression.lower, volumeConvention)
      const { upper } = expression
      if (!upper || lower === expression.lower) return expression
      return { ...expression, lower, upper: inUnit(upper, lower.unit ?? '', volumeConvention) }
    }
    case 'sum': {
      const parts = expression.parts.map((part) => inMeasurableUnit(part, volumeConvention))
      return { ...expression, parts }
    }
    case 'package':
    case 'unknown':
      return expression
  }
}

function inMeasurableUnit(part: QuantityPart, convention: VolumeConvention | null): QuantityPart {
  const smaller = NEXT_SMALLER.get(recipeUnitName(part.unit ?? ''))
  if (smaller === undefined || kitchenReading(part.value, part.unit).close) return part
  return inMeasurableUnit(inUnit(part, smaller, convention), convention)
}

/** However large a cup is, it holds 16 of its spoons. */
function inUnit(part: QuantityPart, to: string, convention: VolumeConvention | null): QuantityPart {
  const result = convertRecipeQuantity({
    amount: part.value,
    unit: part.unit ?? '',
    to,
    volumeConvention: convention ?? 'us',
  })
  return result.status === 'converted' ? { ...part, value: result.amount, unit: to } : part
}
