import type { Amount } from '../records/recordContents'
import { hasUnsupportedAmountText, leadingWords, recipeAmountWords } from './amountText'
import { amountUnits } from './amountUnits'
import { formatRecipeExpression } from './formatRecipeExpression'
import { writeRecipeMeasure } from './writeRecipeMeasure'

type Options = {
  /** The stored amount, if `amount` is a scaled or converted copy. */
  source?: Amount
  converted?: boolean
  /** Rounds to what a cook can measure: "1½ cups". */
  kitchen?: boolean
  /** Writes a fraction only if it is almost the same number: "⅓" for 0.333. */
  exactFractions?: boolean
}

export function formatRecipeAmount(
  amount: Amount,
  locale: string,
  { source = amount, converted = false, kitchen, exactFractions }: Options = {},
): string {
  const { value, upperValue, unit, text, expression, estimated } = amount
  const isConverted = converted && !hasOneUnit([...amountUnits(amount), ...amountUnits(source)])
  if (expression)
    return formatRecipeExpression(expression, locale, {
      converted: isConverted,
      kitchen,
      exactFractions,
      estimated,
    })
  if (value === null || hasUnsupportedAmountText(amount)) return recipeAmountWords(text)

  const measure = writeRecipeMeasure({ value, upperValue, unit }, locale, {
    kitchen,
    exactFractions,
    digits: isConverted ? 3 : undefined,
  })
  return [leadingWords(text), estimated ? '≈' : '', measure].filter(Boolean).join(' ')
}

function hasOneUnit(units: readonly string[]): boolean {
  return new Set(units).size === 1
}
