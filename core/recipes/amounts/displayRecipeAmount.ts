import type { Amount, QuantityExpression } from '../records/recordContents'
import { leadingWords } from './amountText'
import { amountUnits } from './amountUnits'
import { convertRecipeExpression } from './convertRecipeExpression'
import { inMeasurableUnits } from './inMeasurableUnits'
import { ingredientIsButter } from './otherMeasures'
import { joinedMeasures } from './quantityExpression'
import { isUnitOf } from './recipeUnits'
import type { RecipeUnits } from './recipeUnitsSetting'
import { scaleRecipeAmount } from './scaleRecipeAmount'
import { holdsNumeral } from './writtenNumbers'

type Shown = {
  /** "original" if nothing had to be converted, "unavailable" if it can't be: it stays as written. */
  status: 'original' | 'converted' | 'unavailable'
  amount: Amount
  /** Its words say more than a number and a unit. */
  reason?: 'complex_amount'
}

/** The amount for more or fewer servings, in the units that the person reads. */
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
  // A bare count, such as that of eggs.
  if (!scaled.unit && !scaled.expression) return { status: 'original', amount: scaled }

  const expression = scaled.expression ?? expressionOf(scaled)
  const asWritten = withExpression(scaled, expression)
  if (units === 'original' || amountUnits(amount).every((unit) => isUnitOf(units, unit)))
    return { status: 'original', amount: asWritten }

  const converted = convertRecipeExpression(expression, {
    system: units,
    volumeConvention: amount.volumeConvention,
    isButter: ingredientIsButter(name),
  })
  return converted
    ? { status: 'converted', amount: withExpression(scaled, converted) }
    : { status: 'unavailable', amount: asWritten }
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

/** The plain fields say the same, as far as they can. */
function withExpression(amount: Amount, given: QuantityExpression): Amount {
  const expression = inMeasurableUnits(joinedMeasures(given), amount.volumeConvention)
  const { value = null, unit = null } = expression.kind === 'measure' ? expression.part : {}
  return { ...amount, value, upperValue: null, unit, expression }
}
