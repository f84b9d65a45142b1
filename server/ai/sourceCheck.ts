import { SPELLED_COUNTS, spelledValue } from '@fendles/core/recipes/amounts/spelledNumbers'
import { numbersInWords } from '@fendles/core/recipes/amounts/writtenNumbers'
import { once } from '@fendles/core/values/once'
import { stemmedWords, stemsOf } from '../filing/noteStems'

const SPELLED = new RegExp(`(?<!\\p{L})(?:${SPELLED_COUNTS})(?!\\p{L})`, 'giu')
/** Models may count things themselves, as in "three reasons", and texts spell small numbers in any language. */
const MAX_COUNT = 12

/** Compares what a model wrote with the text that it was given. */
export function sourceCheck(given: string) {
  const stems = once(() => new Set(Array.from(stemmedWords(given), ({ stem }) => stem)))
  const numbers = once(() => new Set(numbersIn(given)))
  return {
    /** Whether they share a meaningful word. Refusals, placeholders and texts in another language don't. */
    isAbout: (written: string) => stemsOf(written).some((stem) => stems().has(stem)),

    /** False if the model made up an amount, a price or a year. */
    hasGivenNumbers: (written: string) =>
      numbersIn(written).every((number) => number <= MAX_COUNT || numbers().has(number)),
  }
}

/** The numbers in a text, in digits or words. */
export function numbersIn(text: string): number[] {
  const spelled = Array.from(text.matchAll(SPELLED), ([words]) => spelledValue(words))
  return [...numbersInWords(text), ...spelled]
}
