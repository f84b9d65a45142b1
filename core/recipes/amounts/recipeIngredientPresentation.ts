import {
  type AmountInWords,
  isSizeOfEach,
  withoutLeadingNumber,
  withoutWrittenAmount,
} from './amountInName'
import {
  plainWords,
  recipeWithoutStrike,
  recipeWordsContain,
  withoutPluralEnding,
} from './plainWords'
import { measureKind } from './recipeUnits'
import { nameSaysAmount, withoutRepeatedFood } from './repeatedWords'

type Ingredient = {
  /** The line as written. */
  text: string
  amount: AmountInWords
  /** The amount as shown. Empty if only the name is needed. */
  formatted: string
}

/** Splits an ingredient into name and amount, so that neither repeats the other. */
export function recipeIngredientPresentation(ingredient: Ingredient): {
  name: string
  amount: string
} {
  const { text, amount, formatted } = ingredient
  let words = withoutAmountText(recipeWithoutStrike(text), amount, formatted)
  if (amount.value !== null) {
    for (let time = 0; time < 3; time++) words = withoutLeadingNumber(words, amount)
  }
  const name = withoutWrittenAmount(words, amount)
  const saysItAll =
    nameSaysAmount(name, formatted) ||
    (amount.value === null && !/\d/.test(formatted) && recipeWordsContain(name, formatted))
  return { name, amount: saysItAll ? '' : withoutFood(formatted, name) }
}

/** Removes the amount at the start of the words, unless it ends within a word. */
function withoutAmountText(words: string, amount: AmountInWords, formatted: string): string {
  const text = amount.text.trim()
  const isAmount = amount.value !== null || (/\d/.test(text) && formatted.trim() !== '')
  const isAtStart = words.toLocaleLowerCase().startsWith(text.toLocaleLowerCase())
  if (text === '' || !isAmount || !isAtStart) return words

  const after = words.slice(text.length)
  const rest = /\p{L}$/u.test(text) ? after.replace(/^e?s(?=\s)/i, '') : after
  return /^\s+\S/.test(rest) && !isSizeOfEach(rest, amount) ? rest.trim() : words
}

/** Shortens "3 egg" to "3" if the name is "large eggs". */
function withoutFood(formatted: string, name: string): string {
  const amount = withoutRepeatedFood(formatted, name)
  const words = amount.trim().split(/\s+/)
  const food = plainWords(words.at(-1) ?? '')
  const named = plainWords(name).split(' ').at(-1) ?? ''
  const isRepeated =
    measureKind(food) === undefined &&
    /\p{N}/u.test(words.at(-2) ?? '') &&
    /^\p{L}+$/u.test(food) &&
    withoutPluralEnding(food) === withoutPluralEnding(named)
  return isRepeated ? words.slice(0, -1).join(' ') : amount
}
