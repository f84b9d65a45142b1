import { plainNumber } from './localeNumber'
import { withoutPluralEnding } from './plainWords'
import { recipeUnitName } from './recipeUnits'

/** Twice as many cans are no larger cans: what is written of their size stays. */
const PACKAGES = new Set(
  'can block jar package pack bag bottle box carton tin tub packet stick'.split(' '),
)

const NUMBER = String.raw`\d+(?:[.,]\d+)?`
const UNIT = '(?:fl oz|ml|l|kg|g|oz|lb)'
const MEASURE = new RegExp(
  String.raw`(?<![\p{L}\p{N}.,])(${NUMBER})(?:\s*([-–])\s*(${NUMBER}))?(\s?${UNIT})(?![\p{L}\p{N}])`,
  'giu',
)
const BRACKETED_MEASURE = new RegExp(
  String.raw`(\((?:(?:about|approx\.?|~)\s*)?)(${NUMBER})(\s?${UNIT}\+?\))(?=\s*(?:[,;]|$))`,
  'gi',
)

/** The measures within the text, for more or fewer servings: "a 400 g tin" becomes "a 800 g tin". */
export function recipeScaleMeasureWords(text: string, scale: number, unit: string | null): string {
  if (scale === 1 || isPackage(unit)) return text
  return text.replace(
    MEASURE,
    (_, lower: string, dash: string | undefined, upper: string | undefined, measured: string) =>
      scaled(lower, scale) + (dash && upper ? dash + scaled(upper, scale) : '') + measured,
  )
}

/** Only those in brackets at the end of a clause: "passata (about 400 g)". */
export function scaleBracketedMeasures(text: string, scale: number, unit: string | null): string {
  if (scale === 1 || isPackage(unit)) return text
  return text.replace(
    BRACKETED_MEASURE,
    (_, before: string, number: string, after: string) => before + scaled(number, scale) + after,
  )
}

function isPackage(unit: string | null): boolean {
  return unit !== null && PACKAGES.has(withoutPluralEnding(recipeUnitName(unit)))
}

function scaled(number: string, scale: number): string {
  const value = Number(number.replace(',', '.')) * scale
  return plainNumber(value >= 10 ? Math.round(value * 2) / 2 : Number(value.toPrecision(2)))
}
