import { convertRecipeQuantity, recipeCountGrams } from '../amounts/convertRecipeQuantity'
import { recipeFoodPortionUnit } from '../amounts/foodPortions'
import { ingredientIsButter } from '../amounts/otherMeasures'
import { isSameUnit, STICK_GRAMS } from '../amounts/recipeUnits'
import type { Amount, ChosenFood, FoodRecord } from '../records/recordContents'

/** Ignore larger counts: a page that shows "195 ham" has lost the unit. */
const MAX_PIECES = 50

type Counted = { value: number; unit: string | null }

export type Weight = {
  grams: number
  /** Equals `grams` unless the amount is a range. */
  upperGrams: number
  /** Whether a typical weight per piece was used. */
  isTypical: boolean
}

type Ingredient = { name: string; amount: Amount }

export function weighIngredient(
  ingredient: Ingredient,
  food: Extract<ChosenFood, { type: 'usda' }> | null,
): Weight | null {
  const { lower, upper } = endsOf(ingredient.amount)
  const typical = food?.typicalGramsEach
  const weigh = (ends: readonly Counted[]) => {
    const grams = ends.map((end) => gramsOf(end, ingredient, food))
    const isTypical = grams.includes(null)
    if (ends.length === 0 || (isTypical && !typical)) return null
    const each = ends.map(({ value }, index) => grams[index] ?? value * (typical ?? 0))
    return { grams: each.reduce((sum, part) => sum + part, 0), isTypical }
  }
  const least = weigh(lower)
  if (!least) return null
  return { ...least, upperGrams: (upper && weigh(upper)?.grams) ?? least.grams }
}

/**
 * The ends of a range such as "1–2 cups". Both are lists, for sums such as "1 cup plus 2 tbsp".
 * `lower` is empty if the ingredient can't be weighed.
 */
function endsOf({ expression, value, upperValue, unit }: Amount): {
  lower: Counted[]
  upper?: Counted[]
} {
  switch (expression?.kind) {
    case undefined:
      if (value === null || (unit === null && value > MAX_PIECES)) return { lower: [] }
      return {
        lower: [{ value, unit }],
        upper: upperValue === null ? undefined : [{ value: upperValue, unit }],
      }
    case 'measure':
      return { lower: [expression.part] }
    case 'range':
      return { lower: [expression.lower], upper: expression.upper ? [expression.upper] : undefined }
    case 'sum':
      return { lower: expression.parts }
    case 'package': {
      const { count, size, packageName, edibleWeight } = expression
      // The size of a can includes liquid. For drained food, look up the weight per can instead.
      return edibleWeight
        ? { lower: [{ value: count.value * size.value, unit: size.unit }] }
        : { lower: [{ value: count.value, unit: packageName }] }
    }
    case 'unknown':
      return { lower: [] }
  }
}

function gramsOf(
  { value, unit }: Counted,
  { name, amount }: Ingredient,
  food: Extract<ChosenFood, { type: 'usda' }> | null,
): number | null {
  const record = food?.record ?? undefined
  const chosen = record?.portions[food?.matchingPortion?.index ?? -1]
  if (!unit) {
    if (chosen) return (value * chosen.grams) / chosen.amount
    const each = record ? recipeCountGrams(record, name) : null
    return each === null ? null : value * each
  }

  if (isSameUnit(unit, 'stick') && ingredientIsButter(name)) return value * STICK_GRAMS
  const { volumeConvention } = amount
  const convert = (portions: FoodRecord['portions']) =>
    convertRecipeQuantity({ amount: value, unit, to: 'g', food: { portions }, volumeConvention })
  const portion = chosen && {
    ...chosen,
    unit: recipeFoodPortionUnit(chosen.unit) ?? chosen.unit,
  }
  return (portion && convert([portion])) ?? convert(record?.portions ?? [])
}
