import type { Amount, QuantityExpression } from '../records/recordContents'
import { leadingWords } from './amountText'
import { amountUnits } from './amountUnits'
import { convertRecipeExpression } from './convertRecipeExpression'
import { inMeasurableUnits } from './inMeasurableUnits'
import { ingredientIsButter } from './otherMeasures'
import { addUpMeasures } from './quantityExpression'
import { isUnitOf } from './recipeUnits'
import type { RecipeUnits } from './recipeUnitsSetting'
import { scaleRecipeAmount } from './scaleRecipeAmount'
import { holdsNumeral } from './writtenNumbers'

type Shown = {
  /**
   * "original" if no conversion was necessary. "unavailable" if the amount can't be scaled (then it
   * stays as written) or can't be converted (then it is scaled, but keeps the recipe's units).
   */
  status: 'original' | 'converted' | 'unavailable'
  amount: Amount
  /** Set if the amount can't be scaled although its text contains a number. */
  reason?: 'complex_amount'
}

/** Scales an amount to other servings and converts it to the reader's units. */
export function displayRecipeAmount(
  amount: Amount,
  scale: number,
  units: RecipeUnits,
  { name = '' }: { name?: string } = {},
): Shown {
  const scaled = scaleRecipeAmount(amount, scale)
  if (!scaled)
    return holdsNumeral(amount.text)
      ? { status: 'unavailable', amount, reason: 'complex_amount' }
      : { status: 'unavailable', amount }
  if (!scaled.unit && !scaled.expression) return { status: 'original', amount: scaled }

  const expression = scaled.expression ?? expressionOf(scaled)
  const inRecipeUnits = withExpression(scaled, expression)
  if (units === 'original' || amountUnits(amount).every((unit) => isUnitOf(units, unit)))
    return { status: 'original', amount: inRecipeUnits }

  const converted = convertRecipeExpression(expression, {
    system: units,
    volumeConvention: amount.volumeConvention,
    isButter: ingredientIsButter(name),
  })
  return converted
    ? { status: 'converted', amount: withExpression(scaled, converted) }
    : { status: 'unavailable', amount: inRecipeUnits }
}

function expressionOf({ value, upperValue, unit, text }: Amount): QuantityExpression {
  const partOf = (end: number) => ({ value: end, unit, text: '' })
  const lower = partOf(value ?? 0)
  const words = leadingWords(text)
  const qualifiers = words === '' ? [] : [{ position: 'before' as const, text: words }]
  return upperValue === null
    ? { kind: 'measure', part: lower, qualifiers }
    : { kind: 'range', lower, upper: partOf(upperValue), qualifiers }
}

function withExpression(amount: Amount, given: QuantityExpression): Amount {
  const expression = inMeasurableUnits(addUpMeasures(given), amount.volumeConvention)
  const { value = null, unit = null } = expression.kind === 'measure' ? expression.part : {}
  return { ...amount, value, upperValue: null, unit, expression }
}
