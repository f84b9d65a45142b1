import type { Amount } from '../records/recordContents'
import { parseRecipeAmount } from './parseRecipeAmount'
import { withoutPluralEnding } from './plainWords'
import { isSameUnit, measureKind, recipeUnitName } from './recipeUnits'
import { GLYPHS } from './writtenNumbers'

/** The amount of an ingredient, for finding it in the ingredient's words. */
export type AmountInWords = Pick<Amount, 'text' | 'value' | 'unit'> & { upperValue?: number | null }

const NUMBER = String.raw`(\d*\s*[${GLYPHS}]|\d+(?:[.,]\d+)?(?:\s+\d+/\d+|/\d+)?)`
const BEGINS_WITH_PART = new RegExp(`^(?:\\d+/\\d|[${GLYPHS}])`)
const FIRST_NUMBER = new RegExp(String.raw`(?<!\d)${NUMBER}`)

const NUMBER_BRACKET_WORD = pattern(String.raw`^${NUMBER}\s*\(([^)]*)\)\s*\p{L}+\s+(.+)$`)
const BRACKETED = pattern(String.raw`^\(\s*${NUMBER}\s*(\p{L}*)\s*\)\s+(.+)$`)
const RANGE = pattern(String.raw`^${NUMBER}\s*(?:[-–]|to|or)\s*${NUMBER}\s+(.+)$`)
const UPPER_END = pattern(String.raw`^(?:[-–]|to|or)\s*${NUMBER}\s+(.+)$`)
const AT_END = pattern(String.raw`(?:\s*[-–—:,]\s*|\s+)\(?\s*${NUMBER}\s*(\p{L}+)\s*\)?$`)

/** Removes the number at the start of an ingredient's words, if it repeats the amount. */
export function withoutLeadingNumber(words: string, amount: AmountInWords): string {
  const { value, unit } = amount
  const pieces = words.split(/\s+/)
  for (const count of [2, 1]) {
    if (pieces.length <= count || !isNumber(pieces.slice(0, count).join(' '), value)) continue
    const [first = '', ...rest] = pieces.slice(count)
    if (isSizeOfEach(first, amount)) continue
    if (!unit) return [first, ...rest].join(' ')
    // The second 2 of "2 lb 2 inch thick steak" isn't the amount again, because its unit differs.
    if (rest.length > 0 && isUnitWord(first, unit)) return rest.join(' ')
  }
  return words
}

/**
 * Whether the number before these words is the size of each item rather than the amount, as in two "2 lb chickens" or
 * one "1 1/2-pound steak".
 */
export function isSizeOfEach(words: string, { unit, text }: AmountInWords): boolean {
  const [word = ''] = words.trim().split(/\s+/, 1)
  const isSize = measureKind(word) !== undefined || BEGINS_WITH_PART.test(word)
  return !unit && !/\p{L}/u.test(text) && isSize
}

/** Removes the amount from an ingredient's words, wherever it stands. */
export function withoutWrittenAmount(words: string, amount: AmountInWords): string {
  const trimmed = words.trim()
  const name =
    amount.value === null
      ? trimmed
      : withoutAmountAtEnd(withoutAmountAtStart(trimmed, amount), amount)
  return amount.text.trim() === '' ? name : name.replace(/^of\s+(?=\S)/i, '')
}

function withoutAmountAtStart(words: string, amount: AmountInWords): string {
  const { value, upperValue = null, unit } = amount
  let name = words

  const [first = '', second = ''] = name.split(/\s+/, 2)
  const isUnitFirst = unit && (!/\p{L}/u.test(amount.text) || second.toLowerCase() === 'of')
  if (second && isUnitFirst && /^\p{L}+$/u.test(first) && fits(first, unit))
    name = name.slice(first.length).trim()

  const [, , bracket = '', packed] = NUMBER_BRACKET_WORD.exec(name) ?? []
  const inBracket = FIRST_NUMBER.exec(bracket)?.[0] ?? ''
  if (packed && (isNumber(inBracket, value) || isNumber(inBracket, upperValue)))
    name = packed.trim()

  const [, bracketed = '', bracketedUnit, afterBracket] = BRACKETED.exec(name) ?? []
  if (afterBracket && isNumber(bracketed, value) && fits(bracketedUnit, unit))
    name = afterBracket.trim()

  const [, lower = '', upper = '', afterRange] = RANGE.exec(name) ?? []
  if (afterRange && isNumber(lower, value) && isNumber(upper, upperValue)) {
    const [word = '', ...rest] = afterRange.split(/\s+/)
    name = rest.length > 0 && unit && fits(word, unit) ? rest.join(' ') : afterRange.trim()
  }

  const [, end = '', afterEnd] = UPPER_END.exec(name) ?? []
  return afterEnd && isNumber(end, upperValue) ? afterEnd.trim() : name
}

/** Removes the amount from "Butter, 200 g", but not from "butter (about 200 g)". */
function withoutAmountAtEnd(name: string, { value, unit }: AmountInWords): string {
  const found = AT_END.exec(name)
  if (!found || /\(\s*(?:about|approx)/i.test(name)) return name
  const before = name.slice(0, found.index)
  const [, number = '', word] = found
  const isAmount = /\p{L}/u.test(before) && isNumber(number, value) && fits(word, unit)
  return isAmount ? before.trim() : name
}

function isNumber(written: string, value: number | null): boolean {
  if (value === null) return false
  const parsed = parseRecipeAmount(written, 'en-US')
  return (
    parsed.status === 'valid' &&
    Math.abs(parsed.value - value) <= 1e-9 * Math.max(1, Math.abs(value))
  )
}

function isUnitWord(word: string, unit: string | null): boolean {
  if (!unit) return false
  const name = recipeUnitName(unit)
  return isSameUnit(word, unit) || [`${name}s`, `${name}es`].includes(word.toLowerCase())
}

/** A missing word fits every unit. */
function fits(word: string | undefined, unit: string | null): boolean {
  if (!word) return true
  if (!unit) return false
  const singular = withoutPluralEnding(word.toLowerCase())
  return (
    isSameUnit(word, unit) ||
    isSameUnit(singular, unit) ||
    singular === withoutPluralEnding(recipeUnitName(unit))
  )
}

function pattern(source: string): RegExp {
  return new RegExp(source, 'isu')
}
