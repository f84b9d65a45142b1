import { isPositive } from '../../values/isPositive'
import type { Amount, FoodRecord } from '../records/recordContents'
import { recipeCountName, recipeUnitWord } from './countWords'
import { plainWords } from './plainWords'
import { recipeIngredientPresentation } from './recipeIngredientPresentation'
import { RECIPE_HOUSEHOLD_UNITS, recipeUnitName } from './recipeUnits'

export type Portions = Pick<FoodRecord, 'portions'>
type Portion = FoodRecord['portions'][number]

/** "medium (2-1/4" dia)" */
const SIZE =
  /^([a-z]+)\s*(?:\([\d\s./+-]+(?:"|inches|inch|in|cm|mm)(?:\s*(?:diameter|dia\.?))?\s*\))?$/i
const POURED_UNITS = new Set(['ml', 'l', 'tsp', 'tbsp', 'cup', 'fl oz'])

/** Reads the unit of a food's portion: "cup" in "cup, chopped" or "cup (8 fl oz)", and "large" in "large". */
export function recipeFoodPortionUnit(portionUnit: string): string | null {
  const [, unit] = /^(fl\s+oz|[a-z]+)(?:\s*[,(]|$)/i.exec(portionUnit.trim()) ?? []
  return unit === undefined ? null : recipeUnitName(unit)
}

export function recipeFoodPortionMatchesUnit(unit: string | null, portionUnit: string): boolean {
  return Boolean(unit) && recipeFoodPortionUnit(portionUnit) === recipeUnitName(unit ?? '')
}

/** Whether a food's portion measures the same thing as the ingredient's amount. */
export function recipeFoodPortionMatchesIngredient(
  ingredient: { text: string; amount: Amount },
  food: { name: string },
  portion: { unit: string },
): boolean {
  const { amount, text } = ingredient
  if (!amount.unit) return isSizeOfIngredient(text, amount, { food, portion })

  const unit = recipeUnitName(amount.unit)
  const portionUnit = recipeFoodPortionUnit(portion.unit)
  if (portionUnit === unit) return true
  const bothPoured = POURED_UNITS.has(unit) && portionUnit !== null && POURED_UNITS.has(portionUnit)
  return bothPoured && (!RECIPE_HOUSEHOLD_UNITS.has(unit) || amount.volumeConvention !== null)
}

/**
 * The weight of one portion that `isMeant` selects. Null if there is none, or if several selected portions have
 * different weights.
 */
export function gramsEach(food: Portions, isMeant: (portion: Portion) => boolean): number | null {
  const weights = food.portions
    .filter((portion) => isWeighed(portion) && isMeant(portion))
    .map(({ grams, amount }) => grams / amount)
  const [first] = weights
  if (first === undefined) return null
  return weights.every((weight) => Math.abs(weight - first) <= 1e-9 * first) ? first : null
}

export function gramsOfUnit(food: Portions, unit: string): number | null {
  const wanted = singularUnit(unit)
  return gramsEach(food, (portion) => singularUnit(portion.unit) === wanted)
}

export function isWeighed({ amount, grams }: Portion): boolean {
  return isPositive(amount) && isPositive(grams)
}

function singularUnit(unit: string): string {
  return recipeUnitWord(recipeUnitName(unit), 1)
}

/** Whether a portion such as "large" of "Egg, whole" is one of the ingredient "large eggs, beaten". */
function isSizeOfIngredient(
  text: string,
  amount: Amount,
  { food, portion }: { food: { name: string }; portion: { unit: string } },
): boolean {
  const [, size] = SIZE.exec(portion.unit.trim()) ?? []
  const { name } = recipeIngredientPresentation({ text, amount, formatted: '' })
  return (
    size !== undefined &&
    isPlainCount(amount) &&
    plainWords(recipeCountName(beforeComma(name), 1)) ===
      plainWords(`${size} ${beforeComma(food.name)}`)
  )
}

function isPlainCount({ value, expression }: Amount): boolean {
  if (!expression) return value !== null
  return expression.kind === 'measure' && !expression.part.unit && !expression.qualifiers?.length
}

function beforeComma(text: string): string {
  return text.split(',', 1)[0] ?? ''
}
