import { isPositive } from '../../values/isPositive'
import type { VolumeConvention } from '../records/recordContents'
import { pluralizeIngredient, splitLeadingUnit } from './countedUnits'
import { type FoodWithPortions, gramsEach, gramsOfUnit, isWeighed } from './foodPortions'
import {
  MASS_GRAMS,
  METRIC_VOLUME_ML,
  PLAIN_VOLUME_ML,
  RECIPE_HOUSEHOLD_UNITS,
  recipeUnitName,
  US_VOLUME_ML,
} from './recipeUnits'

type Conversion = {
  amount: number
  unit: string
  to: string
  /** For converting between weights and volumes or counts. */
  food?: FoodWithPortions
  /** Whether cups, spoons and pints are American or metric. */
  volumeConvention?: VolumeConvention | null
  /**
   * Whether `to` is American or metric. If missing, `volumeConvention` applies to `to` too.
   * Ignored if the conversion uses the weights of `food`.
   */
  toVolumeConvention?: VolumeConvention
}

/** Null if the amount can't be converted. */
export function convertRecipeQuantity(conversion: Conversion): number | null {
  const amount = isPositive(conversion.amount) ? convertedAmount(conversion) : null
  return amount !== null && isPositive(amount) ? amount : null
}

/** Based on the food's largest measured portion. */
function foodGramsPerMl(food: FoodWithPortions): number | null {
  let largest = 0
  let density: number | null = null
  for (const portion of food.portions) {
    const ml = portion.amount * (US_VOLUME_ML.get(recipeUnitName(portion.unit)) ?? 0)
    if (!isWeighed(portion) || ml <= largest) continue
    largest = ml
    density = portion.grams / ml
  }
  return density
}

/** The weight of one piece: a clove for "cloves garlic", an onion for "large onions, chopped". */
export function recipeCountGrams(food: FoodWithPortions, ingredientName: string): number | null {
  const counted = splitLeadingUnit(ingredientName)
  if (counted) return gramsOfUnit(food, counted.word)

  const name = pluralizeIngredient(ingredientName, 1).split(',', 1)[0]?.trim() ?? ''
  const noun = name.split(/\s+/).at(-1)?.toLowerCase()
  if (!noun) return null
  return gramsEach(food, ({ unit }) => {
    const [first = ''] = unit.trim().split(/[\s,(]+/, 1)
    return pluralizeIngredient(first, 1).toLowerCase() === noun
  })
}

function convertedAmount(conversion: Conversion): number | null {
  const { amount, food, volumeConvention, toVolumeConvention } = conversion
  const from = recipeUnitName(conversion.unit)
  const to = recipeUnitName(conversion.to)
  if (from === to) {
    const isSameSize =
      !RECIPE_HOUSEHOLD_UNITS.has(from) ||
      !toVolumeConvention ||
      volumeConvention === toVolumeConvention
    if (isSameSize) return amount
    if (!volumeConvention) return null
  }

  const fromGrams = MASS_GRAMS.get(from)
  const toGrams = MASS_GRAMS.get(to)
  if (fromGrams && toGrams) return (amount * fromGrams) / toGrams

  const fromVolumes = volumesOf(volumeConvention)
  const fromMl = fromVolumes.get(from)
  const toMl = (toVolumeConvention ? volumesOf(toVolumeConvention) : fromVolumes).get(to)
  if (fromMl && toMl) return (amount * fromMl) / toMl

  if (!food) return null
  // A cup without a convention has no known size. Spoons differ too little to matter.
  const isUnknownCup = (unit: string) => unit === 'cup' && !volumeConvention
  if (toGrams && !isUnknownCup(from)) {
    const each = gramsOfUnit(food, from)
    if (each !== null) return (amount * each * inUsUnits(from, volumeConvention)) / toGrams

    const ml = (volumeConvention === 'metric' ? METRIC_VOLUME_ML : US_VOLUME_ML).get(from)
    const density = foodGramsPerMl(food)
    if (ml && density) return (amount * ml * density) / toGrams
  }
  if (fromGrams && !isUnknownCup(to)) {
    const each = gramsOfUnit(food, to)
    if (each !== null) return (amount * fromGrams) / (each * inUsUnits(to, volumeConvention))
  }
  return null
}

/** For example, a metric cup is 1.06 US cups. Food tables use US sizes. */
function inUsUnits(unit: string, convention: VolumeConvention | null | undefined): number {
  const us = US_VOLUME_ML.get(unit)
  const metric = METRIC_VOLUME_ML.get(unit)
  return convention === 'metric' && us && metric ? metric / us : 1
}

function volumesOf(convention: VolumeConvention | null | undefined): ReadonlyMap<string, number> {
  if (convention === 'us') return US_VOLUME_ML
  return convention === 'metric' ? METRIC_VOLUME_ML : PLAIN_VOLUME_ML
}
