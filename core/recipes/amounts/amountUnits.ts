import type { Amount, VolumeConvention } from '../records/recordContents'
import { expressionParts } from './quantityExpression'
import { recipeUnitIsHousehold, recipeUnitName } from './recipeUnits'

/** The short names of the units that an amount is in. */
export function amountUnits({ expression, unit }: Pick<Amount, 'expression' | 'unit'>): string[] {
  if (!expression) return unit ? [recipeUnitName(unit)] : []
  const parts = expression.kind === 'package' ? [expression.size] : expressionParts(expression)
  return parts.flatMap((part) => (part.unit ? [recipeUnitName(part.unit)] : []))
}

/** Whether it has a cup or a spoon, of which there are two sizes. */
export function recipeAmountUsesHousehold({ expression, unit }: Amount): boolean {
  const units = expression ? expressionParts(expression).map((part) => part.unit) : [unit]
  return units.some(recipeUnitIsHousehold)
}

/** Whose cups and spoons a recipe is in; null where no line of it tells. */
export function conventionOf(lines: readonly { amount: Amount }[]): VolumeConvention | null {
  return lines.find(({ amount }) => amount.volumeConvention)?.amount.volumeConvention ?? null
}
