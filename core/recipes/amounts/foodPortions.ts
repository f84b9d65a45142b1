import { isPositive } from '../../values/isPositive'
import type { FoodRecord } from '../records/recordContents'
import { pluralizeUnit } from './countedUnits'
import { recipeUnitName } from './recipeUnits'

export type FoodWithPortions = Pick<FoodRecord, 'portions'>
type FoodPortion = FoodRecord['portions'][number]

/** Reads "cup" from "cup, chopped" and "cup (8 fl oz)". */
export function recipeFoodPortionUnit(portionUnit: string): string | null {
  const [, unit] = /^(fl\s+oz|[a-z]+)(?:\s*[,(]|$)/i.exec(portionUnit.trim()) ?? []
  return unit === undefined ? null : recipeUnitName(unit)
}

export function recipeFoodPortionMatchesUnit(unit: string | null, portionUnit: string): boolean {
  return Boolean(unit) && recipeFoodPortionUnit(portionUnit) === recipeUnitName(unit ?? '')
}

/**
 * The weight of one unit, such as a cup, in the portions that `isMeant` selects. Null if there are
 * none, or if their weights differ.
 */
export function gramsEach(
  food: FoodWithPortions,
  isMeant: (portion: FoodPortion) => boolean,
): number | null {
  const weights = food.portions
    .filter((portion) => isWeighed(portion) && isMeant(portion))
    .map(({ grams, amount }) => grams / amount)
  const [first] = weights
  if (first === undefined) return null
  return weights.every((weight) => Math.abs(weight - first) <= 1e-9 * first) ? first : null
}

export function gramsOfUnit(food: FoodWithPortions, unit: string): number | null {
  const wanted = singularUnit(unit)
  return gramsEach(food, (portion) => singularUnit(portion.unit) === wanted)
}

export function isWeighed({ amount, grams }: FoodPortion): boolean {
  return isPositive(amount) && isPositive(grams)
}

function singularUnit(unit: string): string {
  return pluralizeUnit(recipeUnitName(unit), 1)
}
