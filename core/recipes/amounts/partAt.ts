import type { QuantityPart } from '../records/recordContents'
import { unitAt } from './unitAt'
import {
  europeanNotationFactor,
  GLYPHS,
  isRatio,
  numbersInWords,
  WRITTEN_NUMBER,
} from './writtenNumbers'

const FIRST_NUMBER = new RegExp(`^\\s*(${WRITTEN_NUMBER})`)
/** Matches the "x" in "2 x 400 g". */
export const TIMES = new RegExp(`^\\s*[x×]\\s*(?=[\\d${GLYPHS}])`, 'i')
/** "7 Up", "2% milk", "5 spice" and "3-in-1 coffee" are names. */
const IS_NAME = /^(?:\s?(?:%|(?:up|spice|épices)\b)|[\s-]in[\s-]\d)/i
/** In German recipes, "1 gr. Zwiebel" is one large onion, not a gram. */
const MEANS_LARGE = /^\s?gr\.?\s+\p{Lu}/u
const MAX_VALUE = 100_000

export type PartAt = { part: QuantityPart & { numberText: string }; rest: string }

/** Reads the number at the start of a text, with its unit. Null if the text doesn't begin with an amount. */
export function partAt(text: string): PartAt | null {
  const number = numberAt(text)
  if (!number || IS_NAME.test(number.rest)) return null
  const { value, written, rest } = number
  const unit = value < 10 && MEANS_LARGE.test(rest) ? null : unitAt(rest)
  // "7-Up", "1e999" and "80/20 beef" don't begin with an amount.
  const isName = (/^-?\p{L}/u.test(rest) && !TIMES.test(rest)) || isRatio(written)
  if (!unit && isName) return null
  if (!unit) return { part: { value, unit: null, text: written, numberText: written }, rest }
  const unitText = unit.written
  const part = {
    value: value * europeanNotationFactor(written, unit.unit),
    unit: unit.unit,
    text: `${written} ${unitText}`,
    numberText: written,
    unitText,
  }
  return { part, rest: unit.rest }
}

function numberAt(text: string) {
  const [whole = '', written = ''] = FIRST_NUMBER.exec(text) ?? []
  const rest = text.slice(whole.length)
  const [value = 0] = numbersInWords(written)
  // Rejects "00 flour", zero, and numbers that are too large.
  return value > 0 && value <= MAX_VALUE && !/^\d/.test(rest) ? { value, written, rest } : null
}
