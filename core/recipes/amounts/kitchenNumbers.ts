import { isPositive } from '../../values/isPositive'
import { localeNumber } from './localeNumber'
import { measureKind, recipeUnitName } from './recipeUnits'
import { numbersInWords } from './writtenNumbers'

type Fraction = readonly [value: number, glyph: string]

const fractionsIn = (glyphs: string): readonly Fraction[] =>
  Array.from(glyphs, (glyph) => [numbersInWords(glyph)[0] ?? 0, glyph] as const)
const HALVES = fractionsIn('½')
const QUARTERS = fractionsIn('¼½¾')
const COMMON = fractionsIn('¼⅓½⅔¾')
const SMALL = fractionsIn('⅛¼⅓½⅔¾')
const EXACT = fractionsIn('⅛⅙¼⅓⅜½⅝⅔¾⅚⅞')

/** Relative to the exact value. A rounded measure that is further off isn't `close`. */
const MAX_ROUNDING_ERROR = 0.15
const EXACT_TOLERANCE = 0.001
export const OUNCES_IN_POUND = 16

/** A rounded number as a cook writes it, and its value: "1½" and 1.5. */
type Written = { text: string; shown: number }

type RoundedNumber = Written & { close: boolean }

/** Rounds a quantity to what a cook can measure in this unit: "1½" cups, "235" ml. */
export function kitchenNumber(value: number, unit: string | null, locale: string): string {
  return isPositive(value) ? roundForKitchen(value, unit, locale).text : localeNumber(value, locale)
}

/** The value that `kitchenNumber` would show, for example to decide between "cup" and "cups". */
export function kitchenValue(
  value: number,
  unit: string | null,
): { shown: number; close: boolean } {
  if (!isPositive(value)) return { shown: value, close: false }
  const { shown, close } = roundForKitchen(value, unit, 'en-US')
  return { shown, close }
}

/** Uses a fraction only if it is almost the same number: "⅓" for 0.333. */
export function exactKitchenNumber(value: number, locale: string, digits = 4): string {
  const plain = localeNumber(value, locale, {
    maximumSignificantDigits: digits,
    useGrouping: false,
  })
  if (!isPositive(value)) return plain

  const whole = Math.floor(value + EXACT_TOLERANCE)
  const rest = value - whole
  if (Math.abs(rest) <= EXACT_TOLERANCE) return plain
  const fraction = EXACT.find(([part]) => Math.abs(part - rest) <= EXACT_TOLERANCE)
  return fraction ? withWhole(whole, fraction[1]) : plain
}

/** Formats pounds as "1¼ lb", "1 lb 5 oz" or "5 oz". `number` is set if the text is a plain number of pounds. */
export function kitchenPounds(
  pounds: number,
  locale: string,
): { text: string; number: string | null } {
  const exactOunces = pounds * OUNCES_IN_POUND
  const ounces = Math.round(exactOunces)
  // Small amounts keep fractions of an ounce: a third of ¼ lb of butter is 1¼ oz, not 1 oz.
  if (ounces < 4) return { text: `${kitchenNumber(exactOunces, 'oz', locale)} oz`, number: null }
  if (ounces % 4 === 0) {
    const number = toFraction(ounces / OUNCES_IN_POUND, QUARTERS).text
    return { text: `${number} lb`, number }
  }
  const whole = Math.floor(ounces / OUNCES_IN_POUND)
  const rest = `${ounces % OUNCES_IN_POUND} oz`
  return { text: whole === 0 ? rest : `${whole} lb ${rest}`, number: null }
}

export function isExactFraction(value: number): boolean {
  return EXACT.some(([part]) => Math.abs(part - (value % 1)) <= EXACT_TOLERANCE)
}

function roundForKitchen(value: number, unit: string | null, locale: string): RoundedNumber {
  const name = unit === null ? '' : recipeUnitName(unit)
  const measured = weighedOrPoured(value, name, locale)
  const kitchen = measured ?? toFraction(value, fractionsOf(value, name))
  const close = Math.abs(kitchen.shown - value) / value <= MAX_ROUNDING_ERROR
  // Spoons, cups and counts keep the nearest fraction. If it isn't close, callers can choose a
  // smaller unit.
  if (close || !measured) return { ...kitchen, close }
  return { ...roundAwayFrom(kitchen.shown, value, locale), close }
}

function weighedOrPoured(value: number, unit: string, locale: string): Written | null {
  switch (unit) {
    case 'g':
    case 'ml':
      if (value < 2) return toFraction(value, SMALL)
      if (value < 10) return toFraction(value, HALVES)
      return roundToStep(value, value < 100 ? 1 : 5, locale)
    case 'kg':
    case 'l':
      return roundToStep(value, 0.05, locale)
    case 'oz':
      if (value < 1) return toFraction(value, SMALL)
      return value < 10 ? toFraction(value, QUARTERS) : roundToStep(value, 1, locale)
    case 'lb':
      return toFraction(value, QUARTERS)
    default:
      return null
  }
}

/**
 * The fractions to use for spoons, cups and counts. Exact eighths below 10, such as "⅜ cup", stay. Sixths are for
 * counts only, because there are no measuring cups for them.
 */
function fractionsOf(value: number, unit: string): readonly Fraction[] {
  if (value < 10 && Number.isInteger(value * 8)) return EXACT
  if (value < 10 && !measureKind(unit) && isExactFraction(value)) return EXACT
  // Quarters of a tablespoon don't matter with five or more.
  if (unit === 'tbsp' && value >= 5) return HALVES
  return unit === 'tsp' || value < 1 / 4 ? SMALL : COMMON
}

/**
 * Rounds to the nearest of these fractions, or to the smaller of two that are equally near. Never rounds to zero: a
 * value far below the smallest fraction becomes "<⅛".
 */
function toFraction(value: number, fractions: readonly Fraction[]): Written {
  const whole = Math.floor(value)
  const rest = value - whole
  let nearest: Fraction = [0, '']
  for (const fraction of [...fractions, [1, ''] as const]) {
    if (Math.abs(fraction[0] - rest) < Math.abs(nearest[0] - rest)) nearest = fraction
  }
  if (whole === 0 && nearest[0] === 0) nearest = fractions[0] ?? nearest

  const [part, glyph] = nearest
  const shown = whole + part
  const isFarLess = value < part * (1 - MAX_ROUNDING_ERROR) && part === fractions[0]?.[0]
  const text = glyph ? withWhole(whole, glyph) : String(shown)
  return { text: isFarLess ? `<${text}` : text, shown }
}

function roundToStep(value: number, step: number, locale: string): Written {
  const shown = Math.max(Math.round(value / step) * step, step)
  return { text: localeNumber(shown, locale, { maximumFractionDigits: 2 }), shown }
}

/** Rounds to two digits, never towards `measure`: 0.108 becomes 0.1 if `measure` is 0.125. */
function roundAwayFrom(measure: number, value: number, locale: string): Written {
  const [mantissa = '', exponent = ''] = value.toExponential(11).split('e')
  const digits = Number(mantissa) * 10
  const kept = value < measure ? Math.floor(digits) : Math.ceil(digits)
  const shown = Number(`${kept}e${Number(exponent) - 1}`)
  return { text: localeNumber(shown, locale, { maximumSignificantDigits: 2 }), shown }
}

function withWhole(whole: number, glyph: string): string {
  return whole === 0 ? glyph : `${whole}${glyph}`
}
