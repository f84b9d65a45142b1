import type { Amount, VolumeConvention } from '../records/recordContents'
import { expressionParts } from './quantityExpression'
import { recipeUnitIsHousehold, recipeUnitName } from './recipeUnits'

/** `expression` contains the parts of an amount such as "1 lb 5 oz" or "2 × 400 g tins". */
export function amountUnits({ expression, unit }: Pick<Amount, 'expression' | 'unit'>): string[] {
  if (!expression) return unit ? [recipeUnitName(unit)] : []
  const parts = expression.kind === 'package' ? [expression.size] : expressionParts(expression)
  return parts.flatMap((part) => (part.unit ? [recipeUnitName(part.unit)] : []))
}

/** Whether the amount is in cups or spoons, whose size depends on the country. */
export function recipeAmountUsesHousehold({ expression, unit }: Amount): boolean {
  const units = expression ? expressionParts(expression).map((part) => part.unit) : [unit]
  return units.some(recipeUnitIsHousehold)
}

/** Whether a recipe uses American or metric cups and spoons. Null if none of its lines tells. */
export function conventionOf(lines: readonly { amount: Amount }[]): VolumeConvention | null {
  return lines.find(({ amount }) => amount.volumeConvention)?.amount.volumeConvention ?? null
}
