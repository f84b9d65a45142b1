import { isPositive } from '../../values/isPositive'
import { localeNumber } from './localeNumber'
import { FRACTION_GLYPHS, GLYPHS } from './writtenNumbers'

type Parsed = { status: 'valid'; value: number } | { status: 'invalid' }

type Marks = {
  /** Replaces the locale's own digits with 0 to 9. */
  withPlainDigits: (text: string) => string
  decimal: string | null
  /** The thousands separator. */
  grouping: string | null
  /** Hindi numbers have groups of different lengths: "12,34,567". */
  groupLengths: { last: number; others: number }
}

const INVALID: Parsed = { status: 'invalid' }
/**
 * Up to this length, `ungrouped` checks the thousands separators by formatting the number again.
 * Longer numbers would lose precision.
 */
const MAX_SAFE_DIGITS = 15
const MAX_NUMBER_LENGTH = 500
const GLYPH = new RegExp(`[${GLYPHS}]`, 'g')
const marksByLocale = new Map<string, Marks>()

/** Parses a number that a person typed in their locale's format, including fractions such as "1½". */
export function parseRecipeAmount(
  text: string,
  locale: string,
  { maximum = Number.MAX_VALUE, allowZero = false } = {},
): Parsed {
  if (text.length > MAX_NUMBER_LENGTH) return INVALID
  const marks = localeMarks(locale)
  const number = ungrouped(marks.withPlainDigits(text.trim()), locale, marks)
  if (number === null || marks.decimal === null) return INVALID
  if (marks.decimal !== '.' && number.includes('.')) return INVALID

  const value = readNumber(number.replaceAll(marks.decimal, '.').replace(GLYPH, spelledOut))
  const isAllowed = isPositive(value) || (allowZero && value === 0)
  return isAllowed && value <= maximum ? { status: 'valid', value } : INVALID
}

function readNumber(text: string): number {
  const [, whole = '0', over, under] = /^(?:(\d+)\s+)?(\d+)\s*\/\s*(\d+)$/.exec(text.trim()) ?? []
  if (over !== undefined) return Number(whole) + Number(over) / Number(under)
  return /^(?:\d+(?:\.\d+)?|\.\d+)$/.test(text) ? Number(text) : Number.NaN
}

/** Surrounds a fraction with spaces, so that "½5" isn't read as 1/25. */
function spelledOut(glyph: string): string {
  return ` ${FRACTION_GLYPHS.get(glyph)?.join('/')} `
}

/** Removes the thousands separators. Returns null if one is in the wrong place. */
function ungrouped(text: string, locale: string, marks: Marks): string | null {
  const { grouping, decimal } = marks
  if (grouping === null || decimal === null || !text.includes(grouping)) return text

  const [whole = '', ...fraction] = text.split(decimal)
  const digits = whole.replaceAll(grouping, '')
  if (fraction.length > 1 || !/^\d+$/.test(digits)) return null
  const isGrouped =
    digits.length <= MAX_SAFE_DIGITS
      ? marks.withPlainDigits(localeNumber(Number(digits), locale)) === whole
      : hasGroupsOf(marks.groupLengths, whole.split(grouping))
  return isGrouped ? [digits, ...fraction].join(decimal) : null
}

function hasGroupsOf({ last, others }: Marks['groupLengths'], groups: string[]): boolean {
  const [first = '', ...rest] = groups
  return (
    /^[1-9]/.test(first) &&
    first.length <= others &&
    rest.length > 0 &&
    rest.every((group, index) => group.length === (index === rest.length - 1 ? last : others))
  )
}

function localeMarks(locale: string): Marks {
  const cached = marksByLocale.get(locale)
  if (cached) return cached

  const digits = new Map(
    Array.from({ length: 10 }, (_, digit) => [localeNumber(digit, locale), String(digit)]),
  )
  const withPlainDigits = (text: string) =>
    Array.from(text, (character) => digits.get(character) ?? character).join('')
  const sample = withPlainDigits(localeNumber(123_456_789_012_345, locale))
  const grouping = /^\d+(\D+)/.exec(sample)?.[1] ?? null
  const lengths = grouping === null ? [] : sample.split(grouping).map((group) => group.length)
  const marks = {
    withPlainDigits,
    decimal: /^1(\D+)1$/.exec(withPlainDigits(localeNumber(1.1, locale)))?.[1] ?? null,
    grouping,
    groupLengths: { last: lengths.at(-1) ?? 0, others: lengths.at(-2) ?? 0 },
  }
  marksByLocale.set(locale, marks)
  return marks
}
