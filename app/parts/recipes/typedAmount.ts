import { localeNumber, plainNumber } from '@fendles/core/recipes/amounts/localeNumber'
import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { holdsNumeral } from '@fendles/core/recipes/amounts/writtenNumbers'
import {
  type Amount,
  RECIPE_LIMITS,
  type VolumeConvention,
} from '@fendles/core/recipes/records/recordContents'
import { typedNumber } from './typedNumber'

type Typed<Value> = { status: 'ok'; value: Value } | { status: 'invalid' }

const INVALID = { status: 'invalid' } as const

const STORABLE = { maximum: RECIPE_LIMITS.number }

/** Includes digit group separators, which differ between languages. */
const NUMBER = /\p{Nd}(?:[\p{Nd}.,'’٫٬\u00a0\u202f]*\p{Nd})?/gu

/** The space in "1 500 g", for languages that write thousands like this. */
const SPACED_THOUSANDS = /(?<=^\p{Nd}{1,3}) (?=\p{Nd}{3}(?!\p{Nd}))/u
/** The space in "1 000 g", which means a thousand in every language. */
const SPACED_ZEROS = /(?<=^\p{Nd}{1,3}) (?=000(?!\p{Nd}))/u

/** Begins a second amount, as in "1 cup plus a little". */
const JOINED = /^(?:and|or|plus)\s/i

/** Added after an amount, so that it can be read like an ingredient. */
const FOOD = 'food'

/** "an" or "a large", typed as the amount of an onion. */
const ONE = /^an?(?=$|\s(?:small|medium|large|big|whole)$)/i

/**
 * Reads an amount that somebody typed: "2 cups", "1½–2 kg", "a pinch". Some text that can't be read as one amount, such
 * as "1 cup (125 g)", is kept as it is and doesn't scale with the servings.
 */
export function typedAmount(
  typed: string,
  locale: string,
  volumeConvention: VolumeConvention | null = null,
): Typed<Amount> {
  const text = typed.trim()
  const inWords: Amount = {
    value: null,
    upperValue: null,
    unit: null,
    text,
    volumeConvention: null,
  }
  const plain = inPlainNumbers(text.replace(ONE, '1'), locale)
  if (plain === null) return INVALID
  const read = readAmount(`${plain} ${FOOD}`)
  if (!read) return /^\p{Nd}/u.test(plain) ? INVALID : { status: 'ok', value: inWords }

  const more = read.rest.replace(FOOD, '').trim()
  if (/^[-–—.,]?\d/.test(more)) return INVALID
  if (holdsNumeral(more) || JOINED.test(more)) return { status: 'ok', value: inWords }
  const amount = { ...read.amount, volumeConvention }
  return { status: 'ok', value: more === '' ? amount : withWords(amount, more) }
}

/** Adds the remaining words. In "2 large", "large" becomes the unit. "1 cup packed" is still measured in cups. */
function withWords(amount: Amount, words: string): Amount {
  const { value, upperValue, unit, expression } = amount
  const text = `${amount.text} ${words}`
  if (unit === null && !expression) return { ...amount, unit: words, text }
  const qualifiers = [{ position: 'after' as const, text: words }]
  if (expression) return { ...amount, text, expression: { ...expression, qualifiers } }
  const partOf = (end: number) => ({ value: end, unit, text: '' })
  const lower = partOf(value ?? 0)
  return {
    ...amount,
    text,
    expression:
      upperValue === null
        ? { kind: 'measure', part: lower, qualifiers }
        : { kind: 'range', lower, upper: partOf(upperValue), qualifiers },
  }
}

/** Null if one of the numbers is invalid. */
function inPlainNumbers(text: string, locale: string): string | null {
  let isRead = true
  const hasSpaces = /\s/.test(localeNumber(10_000, locale))
  const joined = text.replace(hasSpaces ? SPACED_THOUSANDS : SPACED_ZEROS, '')
  const plain = joined.replace(NUMBER, (written) => {
    const number = typedNumber(written, locale, STORABLE)
    isRead &&= number.status === 'valid'
    return number.status === 'valid' ? plainNumber(number.value) : written
  })
  return isRead ? plain : null
}

/** The value is null if nothing was typed. */
export function typedSeconds(minutes: string, locale: string): Typed<number | null> {
  if (minutes.trim() === '') return { status: 'ok', value: null }
  const parsed = typedNumber(minutes, locale, { maximum: STORABLE.maximum / 60 })
  return parsed.status === 'valid' ? { status: 'ok', value: parsed.value * 60 } : INVALID
}
