import { isPositive } from '../../values/isPositive'
import { pluralizeUnit } from './countedUnits'
import { exactKitchenNumber, kitchenNumber, kitchenPounds, kitchenValue } from './kitchenNumbers'
import { localeNumber } from './localeNumber'
import { recipeUnitName } from './recipeUnits'

type MeasureOptions = {
  /** Rounds to what a cook can measure: "1½ cups", "1 lb 5 oz". */
  kitchen?: boolean
  /** The maximum number of significant digits. */
  digits?: number
  /** Writes common fractions, such as "1½", and other numbers as decimals, such as "1.6". */
  exactFractions?: boolean
  unitWord?: boolean
}

export function writeRecipeMeasure(
  measure: { value: number; upperValue: number | null; unit: string | null },
  locale: string,
  options: MeasureOptions = {},
): string {
  const { value, upperValue, unit } = measure
  const { digits = digitsOf(options), unitWord = true } = options
  const ends = upperValue === null ? [value] : [value, upperValue]
  const isPounds = unit !== null && recipeUnitName(unit) === 'lb'
  if (options.kitchen && isPounds && ends.every(isPositive))
    return writePounds(ends, locale, unitWord)

  const numbers = writeRange(ends.map((end) => writeNumber(end, unit, locale, options)))
  if (unit === null || unit === '' || !unitWord) return numbers

  const last = upperValue ?? value
  const count = options.kitchen ? kitchenValue(last, unit).shown : Number(last.toPrecision(digits))
  const word = pluralizeUnit(unit, count)
  return word.startsWith('°') ? numbers + word : `${numbers} ${word}`
}

/** After rounding, both ends can be the same. */
export function writeRange(ends: readonly (string | null)[]): string {
  return [...new Set(ends)].join('–')
}

function writeNumber(
  value: number,
  unit: string | null,
  locale: string,
  options: MeasureOptions,
): string {
  const { kitchen, exactFractions, digits = digitsOf(options) } = options
  if (kitchen) return kitchenNumber(value, unit, locale)
  if (exactFractions) return exactKitchenNumber(value, locale, digits)
  return localeNumber(value, locale, { maximumSignificantDigits: digits })
}

/** Form fields use `exactFractions`. They need all digits, because what they show may be saved. */
function digitsOf({ exactFractions }: MeasureOptions): number {
  return exactFractions ? 15 : 4
}

/** Without `unitWord`, "1¼ lb" becomes "1¼". "1 lb 5 oz" and "1–1½ lb" keep their units. */
function writePounds(ends: number[], locale: string, unitWord: boolean): string {
  const pounds = ends.map((end) => kitchenPounds(end, locale))
  const texts = pounds.map(({ text }) => text)
  if (pounds.some(({ number }) => number === null)) return writeRange(texts)
  const numbers = writeRange(pounds.map(({ number }) => number))
  return unitWord || ends.length > 1 ? `${numbers} lb` : numbers
}
