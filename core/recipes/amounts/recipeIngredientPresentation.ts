import type { Amount } from '../records/recordContents'
import { pluralizeUnit } from './countedUnits'
import {
  plainWords,
  recipeWithoutStrike,
  recipeWordsContain,
  withoutPluralEnding,
} from './plainWords'
import { expressionParts } from './quantityExpression'
import { findAmount } from './readIngredient'
import { recipeUnitName } from './recipeUnits'
import { isMeasure } from './unitAt'

type Ingredient = {
  /** The ingredient's name. In older recipes, this is the whole line. */
  text: string
  amount: Pick<Amount, 'text' | 'value' | 'unit'>
  /** The amount as shown. May be empty if only the name is needed. */
  formatted: string
}

/** Splits an ingredient into name and amount, so that neither repeats the other. */
export function recipeIngredientPresentation({ text, amount, formatted }: Ingredient): {
  name: string
  amount: string
} {
  const name = withoutAmount(recipeWithoutStrike(text), amount)
  // "A pinch of salt" already contains its amount.
  const saysItAll = amount.value === null && recipeWordsContain(name, formatted)
  return { name, amount: saysItAll ? '' : withoutFood(formatted, name) }
}

/** Removes the amount from a name that is still the whole line, as in older recipes: "2 eggs", "butter, 200 g". */
function withoutAmount(words: string, { value, unit }: Ingredient['amount']): string {
  const read = value === null ? null : findAmount(words)
  if (!read) return words
  const { expression } = read.amount
  const parts = expression ? expressionParts(expression) : []
  // "400 g can of beans" is parsed as 1 × 400 g, but doesn't contain the 1.
  const written = expression?.kind === 'package' ? parts.slice(1) : parts
  const isSame = [read.amount, ...written].some(
    (part) => part.value === value && singular(part.unit) === singular(unit),
  )
  if (isSame) return read.rest
  // If the amount is 2 without a unit, the name of "2 cloves garlic" is "cloves garlic".
  const isCount = unit === null && !expression && read.amount.value === value
  return isCount && !isMeasure(read.amount.unit) ? words.replace(/^\S+\s+/, '') : words
}

const singular = (unit: string | null) => pluralizeUnit(recipeUnitName(unit ?? ''), 1)

/** Shortens "2 large onions" to "2 large" if the name is "onions, chopped". */
function withoutFood(amount: string, name: string): string {
  const [, before, last = ''] = /^(.*\S)\s+(\p{L}+)$/u.exec(amount.trim()) ?? []
  if (before === undefined || isMeasure(last)) return amount
  const [food = ''] = name.split(/[,(]/, 1)
  const words = plainWords(food).split(' ').map(withoutPluralEnding)
  const isRepeated = [words[0], words.at(-1)].includes(withoutPluralEnding(plainWords(last)))
  return isRepeated ? before : amount
}
