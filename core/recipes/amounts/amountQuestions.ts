import type { Amount } from '../records/recordContents'
import { isPackage, splitLeadingUnit } from './countedUnits'
import { displayRecipeAmount } from './displayRecipeAmount'
import { canBePackageSize } from './packageAt'
import { recipeIngredientPresentation } from './recipeIngredientPresentation'
import { hasUnscalableAmount } from './scaleAmountsInText'
import { holdsNumeral } from './writtenNumbers'

/** `expression` contains the parts of an amount such as "1 lb 5 oz" or "2 × 400 g tins". */
export function recipeAmountHasNumber({ value, expression }: Amount): boolean {
  return value !== null || (expression !== undefined && expression.kind !== 'unknown')
}

/** True for "a pinch" and "to taste", and also for "1-2 tins" if it was stored without its numbers. */
export function recipeAmountIsOnlyWords({ value, expression, text }: Amount): boolean {
  return value === null && !expression && text.trim() !== ''
}

/** Whether the amount was stored without a number although its words contain one, as in "1-2 tins". */
export function recipeAmountWordsHoldANumeral(amount: Amount): boolean {
  const { text, expression } = amount
  const words = expression?.kind === 'unknown' ? [text, expression.text] : [text]
  return !recipeAmountHasNumber(amount) && words.some(holdsNumeral)
}

export function recipeAmountCanBeMultiplied(amount: Amount): boolean {
  // No units are converted, so the status is "original" whenever the amount can be scaled.
  return (
    recipeAmountHasNumber(amount) &&
    displayRecipeAmount(amount, 2, 'original').status === 'original'
  )
}

/** False for "a pinch", which is fine for any number of servings. */
export function recipeAmountHoldsUnscalableQuantity(amount: Amount): boolean {
  return recipeAmountHasNumber(amount)
    ? !recipeAmountCanBeMultiplied(amount)
    : recipeAmountWordsHoldANumeral(amount)
}

export function recipeLineHoldsUnscalableQuantity({ text, amount, preparation }: Line): boolean {
  if (recipeAmountHoldsUnscalableQuantity(amount) || isSizeOfPackage({ text, amount })) return true
  const { name } = recipeIngredientPresentation({ text, amount, formatted: '' })
  return [name, preparation ?? ''].some((words) => hasUnscalableAmount(words, { text, amount }))
}

/**
 * Whether a range is the size of a package, as in "14-15 oz can of beans". More servings need more cans, not larger
 * ones.
 */
function isSizeOfPackage({ text, amount }: Line): boolean {
  const { unit, upperValue } = amount
  return (
    upperValue !== null && canBePackageSize({ unit }) && isPackage(splitLeadingUnit(text)?.word)
  )
}

type Line = { text: string; amount: Amount; preparation?: string | null }
