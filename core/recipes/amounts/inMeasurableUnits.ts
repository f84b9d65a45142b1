import type { QuantityExpression, QuantityPart, VolumeConvention } from '../records/recordContents'
import { convertRecipeQuantity } from './convertRecipeQuantity'
import { kitchenValue } from './kitchenNumbers'
import { expressionParts, withParts } from './quantityExpression'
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
  const [first, ...others] = expressionParts(expression)
  if (!first || expression.kind === 'package') return expression
  const smaller = inMeasurableUnit(first, volumeConvention)
  const parts = others.map((part) => {
    if (expression.kind === 'sum') return inMeasurableUnit(part, volumeConvention)
    return smaller === first ? part : inUnit(part, smaller.unit ?? '', volumeConvention)
  })
  return withParts(expression, [smaller, ...parts]) ?? expression
}

function inMeasurableUnit(part: QuantityPart, convention: VolumeConvention | null): QuantityPart {
  const smaller = NEXT_SMALLER.get(recipeUnitName(part.unit ?? ''))
  if (smaller === undefined || kitchenValue(part.value, part.unit).close) return part
  return inMeasurableUnit(inUnit(part, smaller, convention), convention)
}

/** Without a convention, US sizes are used, because metric cups hold about as many spoons. */
function inUnit(part: QuantityPart, to: string, convention: VolumeConvention | null): QuantityPart {
  const value = convertRecipeQuantity({
    amount: part.value,
    unit: part.unit ?? '',
    to,
    volumeConvention: convention ?? 'us',
  })
  return value === null ? part : { ...part, value, unit: to }
}
