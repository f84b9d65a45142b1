import type { Amount } from '../records/recordContents'
import { displayRecipeAmount } from './displayRecipeAmount'
import { GLYPHS, holdsNumeral, WRITTEN_NUMBER } from './writtenNumbers'

const NUMBER = `(?:${WRITTEN_NUMBER}|an?|one|two|three|half)`
/** "Juice of 1 lemon", "eggs plus 1 egg yolk" */
const COUNT_IN_NAME = new RegExp(
  `\\b(?:juice|zest|rind|peel|whites?|yolks?|seeds)\\s+(?:of|from)\\s+${NUMBER}(?![\\w%])|(?:\\b(?:plus|and|or|to|less|minus)\\s|[+&])\\s*(?:${WRITTEN_NUMBER})(?!\\s*%)`,
  'i',
)
/** "9-inch pie crust", "大さじ2 醤油", but not "2% milk", "00 flour", "7 Up" or "V8". */
const NUMBER_LEFT = new RegExp(
  `(?<![a-z\\d.,/%-])(?:[1-9]|[${GLYPHS}])[\\d.,/]*(?![\\d.,/]|\\s*%|[\\s-]?(?:up|spice)\\b|[\\s-]in[\\s-]\\d)`,
  'i',
)

export function recipeAmountHasNumber({ value, expression }: Amount): boolean {
  return value !== null || (expression !== undefined && expression.kind !== 'unknown')
}

/** "A pinch", "to taste". */
export function recipeAmountIsOnlyWords({ value, expression, text }: Amount): boolean {
  return value === null && !expression && text.trim() !== ''
}

/** "1-2 tins", where nobody could read the number. */
export function recipeAmountWordsHoldANumeral(amount: Amount): boolean {
  const { text, expression } = amount
  const words = expression?.kind === 'unknown' ? [text, expression.text] : [text]
  return !recipeAmountHasNumber(amount) && words.some(holdsNumeral)
}

/** Whether it follows the servings. */
export function recipeAmountCanBeMultiplied(amount: Amount): boolean {
  return (
    recipeAmountHasNumber(amount) &&
    displayRecipeAmount(amount, 2, 'original').status === 'original'
  )
}

/** Whether it ought to follow the servings and can't. */
export function recipeAmountHoldsUnscalableQuantity(amount: Amount): boolean {
  return recipeAmountHasNumber(amount)
    ? !recipeAmountCanBeMultiplied(amount)
    : recipeAmountWordsHoldANumeral(amount)
}

/** Whether a line has a number that stays behind when its amount follows the servings. */
export function recipeLineHoldsUnscalableQuantity({ text, amount }: Line): boolean {
  return recipeAmountHoldsUnscalableQuantity(amount) || recipeNameHoldsCount({ text, amount })
}

/** Counted in the words of a food, where no reader multiplies it. */
export function recipeNameHoldsCount({ text, amount }: Line): boolean {
  const [name = ''] = text.split(/[,(]/, 1)
  return COUNT_IN_NAME.test(name) || (!recipeAmountHasNumber(amount) && NUMBER_LEFT.test(name))
}

type Line = { text: string; amount: Amount }
