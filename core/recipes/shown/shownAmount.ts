import { amountUnits } from '../amounts/amountUnits'
import { displayRecipeAmount } from '../amounts/displayRecipeAmount'
import { formatRecipeAmount } from '../amounts/formatRecipeAmount'
import { isExactFraction, kitchenReading } from '../amounts/kitchenNumbers'
import { RECIPE_MASS_UNITS, RECIPE_VOLUME_UNITS, recipeUnitName } from '../amounts/recipeUnits'
import type { RecipeUnits } from '../amounts/recipeUnitsSetting'
import type { Amount } from '../records/recordContents'

type ShownAmount = {
  text: string
  /** It stays as written, because it can't be said in the units that the person reads. */
  unconverted: boolean
  /** Of a bare number, such as that of eggs: what it is written as. */
  count: number | null
}

export type AmountOptions = {
  scale: number
  units: RecipeUnits
  locale: string
  /** The words of the ingredient: what weighs how much depends on them. */
  name?: string
  /** It was multiplied or added up before. */
  isComputed?: boolean
}

export const NO_AMOUNT: ShownAmount = { text: '', unconverted: false, count: null }

/** An amount for so many people, as a cook writes it. */
export function showAmount(
  source: Amount,
  { scale, units, locale, name, isComputed = false }: AmountOptions,
): ShownAmount {
  const shown = displayRecipeAmount(source, scale, units, { name })
  const { amount, status, reason } = shown
  if (!amount) return NO_AMOUNT
  // Whoever corrects 110 g to 111 g wants to read that, and "⅓ lb" is no "5 oz".
  const isAsWritten = scale === 1 && !isComputed && status === 'original'
  // "1 lb 2 oz" is no "1⅛ lb".
  const isOneNumber = source.expression?.kind !== 'sum'
  const isExact = isAsWritten && isOneNumber && isExactFraction(amount.value ?? 0)
  const text = formatRecipeAmount(amount, locale, {
    source,
    converted: status === 'converted',
    kitchen: !isExact && !(isAsWritten && Number.isInteger(amount.value)),
    exactFractions: isExact,
  })
  const isMeasured = amountUnits(source).some(isMeasuringUnit)
  return {
    text,
    unconverted:
      status === 'unavailable' && text !== '' && (reason === 'complex_amount' || isMeasured),
    count: bareCount(amount),
  }
}

function bareCount({ unit, expression, value, upperValue }: Amount): number | null {
  if (unit || expression || value === null || value <= 0) return null
  return kitchenReading(upperValue ?? value, null).shown
}

function isMeasuringUnit(unit: string): boolean {
  const name = recipeUnitName(unit)
  return RECIPE_MASS_UNITS.has(name) || RECIPE_VOLUME_UNITS.has(name)
}
