import type { VolumeConvention } from '../records/recordContents'
import { convertRecipeQuantity } from './convertRecipeQuantity'
import { kitchenValue, OUNCES_IN_POUND } from './kitchenNumbers'
import type { Measure } from './otherMeasures'
import { MASS_GRAMS, recipeUnitName } from './recipeUnits'

const TEASPOONS_IN_TABLESPOON = 3
const TEASPOONS_IN_CUP = 48

/** Converts an amount of food to what a US cook would measure. Null if its unit can't be converted. */
export function recipeUsMeasure(
  measure: Measure,
  volumeConvention: VolumeConvention | null,
): Measure | null {
  const isMass = MASS_GRAMS.has(recipeUnitName(measure.unit))
  const value = convertRecipeQuantity({
    amount: measure.value,
    unit: measure.unit,
    to: isMass ? 'oz' : 'tsp',
    volumeConvention,
    toVolumeConvention: 'us',
  })
  if (value === null) return null
  if (!isMass) return spoonsOrCups(value)

  const { shown, close } = kitchenValue(value, 'oz')
  if (shown >= OUNCES_IN_POUND) return { value: value / OUNCES_IN_POUND, unit: 'lb' }
  // An amount too small to weigh in ounces, such as 3 g, stays as it is.
  return close ? { value, unit: 'oz' } : measure
}

function spoonsOrCups(teaspoons: number): Measure {
  if (kitchenValue(teaspoons, 'tsp').shown < 3) return { value: teaspoons, unit: 'tsp' }
  const tablespoons = teaspoons / TEASPOONS_IN_TABLESPOON
  if (kitchenValue(tablespoons, 'tbsp').shown < 4) return { value: tablespoons, unit: 'tbsp' }
  return { value: teaspoons / TEASPOONS_IN_CUP, unit: 'cup' }
}
