import { displayRecipeAmount } from '../amounts/displayRecipeAmount'
import { formatRecipeAmount } from '../amounts/formatRecipeAmount'
import { isExactFraction, kitchenValue } from '../amounts/kitchenNumbers'
import type { RecipeUnits } from '../amounts/recipeUnitsSetting'
import type { Amount } from '../records/recordContents'

type ShownAmount = {
  text: string
  /** The number shown, if the amount has no unit: 2 for "2 eggs". */
  count: number | null
}

export type AmountOptions = {
  scale: number
  units: RecipeUnits
  locale: string
  /** The ingredient's text. The unit "stick" is only converted to grams for butter. */
  name?: string
  /** Whether the amount has already been multiplied or added up. */
  isComputed?: boolean
}

export const NO_AMOUNT: ShownAmount = { text: '', count: null }

export function showAmount(
  source: Amount,
  { scale, units, locale, name, isComputed = false }: AmountOptions,
): ShownAmount {
  const { amount, status } = displayRecipeAmount(source, scale, units, { name })
  // Unchanged whole numbers and fractions aren't rounded: "111 g" and "⅓ lb" stay as they are.
  const isAsWritten = scale === 1 && !isComputed && status === 'original'
  // "1 lb 2 oz" consists of two numbers.
  const isOneNumber = source.expression?.kind !== 'sum'
  const isExact = isAsWritten && isOneNumber && isExactFraction(amount.value ?? 0)
  const text = formatRecipeAmount(amount, locale, {
    source,
    converted: status === 'converted',
    kitchen: !isExact && !(isAsWritten && Number.isInteger(amount.value)),
    exactFractions: isExact,
  })
  return { text, count: bareCount(amount) }
}

function bareCount({ unit, expression, value, upperValue }: Amount): number | null {
  if (unit || expression || value === null || value <= 0) return null
  return kitchenValue(upperValue ?? value, null).shown
}
