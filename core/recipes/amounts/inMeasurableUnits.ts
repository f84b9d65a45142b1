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

/**
 * Uses smaller units for amounts that can't be measured otherwise. A third of ¼ cup becomes 1⅓ tbsp, because the
 * nearest cup measure would be far too large.
 */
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

/** Without a convention, US sizes are used, because the ratio of cups to spoons is about the same everywhere. */
function inUnit(part: QuantityPart, to: string, convention: VolumeConvention | null): QuantityPart {
  const result = convertRecipeQuantity({
    amount: part.value,
    unit: part.unit ?? '',
    to,
    volumeConvention: convention ?? 'us',
  })
  return result.status === 'converted' ? { ...part, value: result.amount, unit: to } : part
}
