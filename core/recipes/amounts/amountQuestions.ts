import type { Amount } from '../records/recordContents'
import { isPackage, recipeLeadingCountWord } from './countWords'
import { displayRecipeAmount } from './displayRecipeAmount'
import { isSold } from './packageAt'
import { recipeIngredientPresentation } from './recipeIngredientPresentation'
import { wordsStayBehind } from './scaledWords'
import { holdsNumeral } from './writtenNumbers'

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

/** Whether a line says how much in a way that can't follow the servings. */
export function recipeLineHoldsUnscalableQuantity({ text, amount, preparation }: Line): boolean {
  if (recipeAmountHoldsUnscalableQuantity(amount) || isSizeOfPackage({ text, amount })) return true
  const { name } = recipeIngredientPresentation({ text, amount, formatted: '' })
  return [name, preparation ?? ''].some((words) => wordsStayBehind(words, { text, amount }))
}

/** "12-15 oz" of "cans of beans" don't say how many. */
function isSizeOfPackage({ text, amount }: Line): boolean {
  const { unit, upperValue } = amount
  return upperValue !== null && isSold({ unit }) && isPackage(recipeLeadingCountWord(text)?.word)
}

type Line = { text: string; amount: Amount; preparation?: string | null }
