import { pluralizeIngredient } from '../amounts/countedUnits'
import { recipeFoodPortionUnit } from '../amounts/foodPortions'
import { plainWords } from '../amounts/plainWords'
import { recipeIngredientPresentation } from '../amounts/recipeIngredientPresentation'
import { RECIPE_HOUSEHOLD_UNITS, recipeUnitName } from '../amounts/recipeUnits'
import type { Amount } from '../records/recordContents'

/** "medium" or "medium (5 cm)" */
const SIZE =
  /^([a-z]+)\s*(?:\([\d\s./+-]+(?:"|inches|inch|in|cm|mm)(?:\s*(?:diameter|dia\.?))?\s*\))?$/i
const POURED_UNITS = new Set(['ml', 'l', 'tsp', 'tbsp', 'cup', 'fl oz'])

/** Whether the portion's weight tells how much the ingredient weighs. If 1 cup weighs 240 g, 2 US tbsp weigh 30 g. */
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

/** Whether a portion is one piece of the ingredient. For "2 large eggs", this is the portion "large" of "Egg, whole". */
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
    plainWords(pluralizeIngredient(beforeComma(name), 1)) ===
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
