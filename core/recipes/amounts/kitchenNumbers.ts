import { isPositive } from '../../values/isPositive'
import { localeNumber } from './localeNumber'
import { measureKind, recipeUnitName } from './recipeUnits'

type Fraction = readonly [value: number, glyph: string]

const HALVES: readonly Fraction[] = [[1 / 2, '½']]
const QUARTERS: readonly Fraction[] = [
  [1 / 4, '¼'],
  [1 / 2, '½'],
  [3 / 4, '¾'],
]
const COMMON: readonly Fraction[] = [
  [1 / 4, '¼'],
  [1 / 3, '⅓'],
  [1 / 2, '½'],
  [2 / 3, '⅔'],
  [3 / 4, '¾'],
]
const SMALL: readonly Fraction[] = [[1 / 8, '⅛'], ...COMMON]
const EXACT: readonly Fraction[] = [
  [1 / 8, '⅛'],
  [1 / 6, '⅙'],
  [1 / 4, '¼'],
  [1 / 3, '⅓'],
  [3 / 8, '⅜'],
  [1 / 2, '½'],
  [5 / 8, '⅝'],
  [2 / 3, '⅔'],
  [3 / 4, '¾'],
  [5 / 6, '⅚'],
  [7 / 8, '⅞'],
]

/** How far a kitchen measure may lie from the true one, as a part of it. */
const CLOSE = 0.15
const EXACT_TOLERANCE = 0.001
const OUNCES_IN_POUND = 16

type Written = { text: string; shown: number }

/** A number as a cook writes it, the value that this stands for, and whether that is near enough. */
type Reading = Written & { close: boolean }

/** A quantity as a kitchen measures it in this unit: "1½" cups, "235" ml. */
export function kitchenNumber(value: number, unit: string | null, locale: string): string {
  return isPositive(value) ? read(value, unit, locale).text : localeNumber(value, locale)
}

/** What `kitchenNumber` would show, for whoever has to choose a unit or a plural first. */
export function kitchenReading(
  value: number,
  unit: string | null,
): { shown: number; close: boolean } {
  if (!isPositive(value)) return { shown: value, close: false }
  const { shown, close } = read(value, unit, 'en-US')
  return { shown, close }
}

/** A number as people type it: with a fraction only where that is the very same number. */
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

/** Pounds as "1¼ lb" or "1 lb 5 oz". `number` is there if the text is a plain number of pounds. */
export function kitchenPounds(
  pounds: number,
  locale: string,
): { text: string; number: string | null } {
  const exactOunces = pounds * OUNCES_IN_POUND
  const ounces = Math.round(exactOunces)
  // A third of ¼ lb of butter is more than 1 oz.
  if (ounces < 4) return { text: `${kitchenNumber(exactOunces, 'oz', locale)} oz`, number: null }
  if (ounces % 4 === 0) {
    const number = asFraction(ounces / OUNCES_IN_POUND, QUARTERS).text
    return { text: `${number} lb`, number }
  }
  const whole = Math.floor(ounces / OUNCES_IN_POUND)
  const rest = `${ounces % OUNCES_IN_POUND} oz`
  return { text: whole === 0 ? rest : `${whole} lb ${rest}`, number: null }
}

/** Whether it can be written with a fraction, and nothing is lost. */
export function isExactFraction(value: number): boolean {
  return EXACT.some(([part]) => Math.abs(part - (value % 1)) <= EXACT_TOLERANCE)
}

function read(value: number, unit: string | null, locale: string): Reading {
  const name = unit === null ? '' : recipeUnitName(unit)
  const measured = weighedOrPoured(value, name, locale)
  const kitchen = measured ?? asFraction(value, fractionsOf(value, name))
  const close = Math.abs(kitchen.shown - value) / value <= CLOSE
  // Spoons, cups and counts have only fractions. Callers can choose a smaller unit.
  if (close || !measured) return { ...kitchen, close }
  return { ...awayFrom(kitchen.shown, value, locale), close }
}

function weighedOrPoured(value: number, unit: string, locale: string): Written | null {
  switch (unit) {
    case 'g':
    case 'ml':
      if (value < 2) return asFraction(value, SMALL)
      if (value < 10) return asFraction(value, HALVES)
      return inSteps(value, value < 100 ? 1 : 5, locale)
    case 'kg':
    case 'l':
      return inSteps(value, 0.05, locale)
    case 'oz':
      if (value < 1) return asFraction(value, SMALL)
      return value < 10 ? asFraction(value, QUARTERS) : inSteps(value, 1, locale)
    case 'lb':
      return asFraction(value, QUARTERS)
    default:
      return null
  }
}

/**
 * Of spoons, cups and counts. "⅜ cup" stays what it is, but nobody counts 2⅛ onions by chance. Cups have no
 * sixths, tins do.
 */
function fractionsOf(value: number, unit: string): readonly Fraction[] {
  if (value < 10 && Number.isInteger(value * 8)) return EXACT
  if (value < 10 && !measureKind(unit) && isExactFraction(value)) return EXACT
  // Nobody measures a quarter of a spoon beside six whole ones.
  if (unit === 'tbsp' && value >= 5) return HALVES
  return unit === 'tsp' || value < 1 / 4 ? SMALL : COMMON
}

/**
 * The nearest of these fractions, and of two as near the smaller. Something never reads as none, and what is
 * far less than the smallest says so: "<⅛".
 */
function asFraction(value: number, fractions: readonly Fraction[]): Written {
  const whole = Math.floor(value)
  const rest = value - whole
  let nearest: Fraction = [0, '']
  for (const fraction of [...fractions, [1, ''] as const]) {
    if (Math.abs(fraction[0] - rest) < Math.abs(nearest[0] - rest)) nearest = fraction
  }
  if (whole === 0 && nearest[0] === 0) nearest = fractions[0] ?? nearest

  const [part, glyph] = nearest
  const shown = whole + part
  const isFarLess = value < part * (1 - CLOSE) && part === fractions[0]?.[0]
  const text = glyph ? withWhole(whole, glyph) : String(shown)
  return { text: isFarLess ? `<${text}` : text, shown }
}

function inSteps(value: number, step: number, locale: string): Written {
  const shown = Math.max(Math.round(value / step) * step, step)
  return { text: localeNumber(shown, locale, { maximumFractionDigits: 2 }), shown }
}

/** Two digits of the value, rounded to the side where the kitchen measure doesn't lie. */
function awayFrom(measure: number, value: number, locale: string): Written {
  const [mantissa = '', exponent = ''] = value.toExponential(11).split('e')
  const digits = Number(mantissa) * 10
  const kept = value < measure ? Math.floor(digits) : Math.ceil(digits)
  const shown = Number(`${kept}e${Number(exponent) - 1}`)
  return { text: localeNumber(shown, locale, { maximumSignificantDigits: 2 }), shown }
}

function withWhole(whole: number, glyph: string): string {
  return whole === 0 ? glyph : `${whole}${glyph}`
}
