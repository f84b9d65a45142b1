import { plainNumber } from './localeNumber'
import { withoutPluralEnding } from './plainWords'
import { recipeUnitName } from './recipeUnits'
import { writeRecipeMeasure } from './writeRecipeMeasure'
import { numbersInWords, WRITTEN_NUMBER } from './writtenNumbers'

/** Twice as many cans are no larger cans: what is written of their size stays. */
const PACKAGES = new Set(
  'can block jar package pack bag bottle box carton tin tub packet'.split(' '),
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

/** "butter (2 sticks)", "onion (about 1 1/2 cups)" */
const BRACKETED_KITCHEN_MEASURE = new RegExp(
  String.raw`(\((?:(?:about|approx\.?|~)\s*)?)(${WRITTEN_NUMBER})\s*(cups?|sticks?|tablespoons?|tbsp|teaspoons?|tsp|pounds?|lbs|ounces?)\.?(?=\)\s*(?:[,;]|$))`,
  'gi',
)

/** The measures within the text, for more or fewer servings: "a 400 g tin" becomes "a 800 g tin". */
export function recipeScaleMeasureWords(text: string, scale: number, unit: string | null): string {
  if (scale === 1 || isPackage(unit)) return text
  const measured = text.replace(
    MEASURE,
    (_, lower: string, dash: string | undefined, upper: string | undefined, unitText: string) =>
      scaled(lower, scale) + (dash && upper ? dash + scaled(upper, scale) : '') + unitText,
  )
  return scaleKitchenMeasures(measured, scale)
}

/** Only those in brackets at the end of a clause: "passata (about 400 g)". */
export function scaleBracketedMeasures(text: string, scale: number, unit: string | null): string {
  if (scale === 1 || isPackage(unit)) return text
  const measured = text.replace(
    BRACKETED_MEASURE,
    (_, before: string, number: string, after: string) => before + scaled(number, scale) + after,
  )
  return scaleKitchenMeasures(measured, scale)
}

/** After the others: it may write a unit that they would multiply again. */
function scaleKitchenMeasures(text: string, scale: number): string {
  return text.replace(
    BRACKETED_KITCHEN_MEASURE,
    (_, before: string, number: string, unit: string) => {
      const value = (numbersInWords(number)[0] ?? 0) * scale
      const measure = { value, upperValue: null, unit }
      return before + writeRecipeMeasure(measure, 'en-US', { kitchen: true })
    },
  )
}

function isPackage(unit: string | null): boolean {
  return unit !== null && PACKAGES.has(withoutPluralEnding(recipeUnitName(unit)))
}

function scaled(number: string, scale: number): string {
  const value = Number(number.replace(',', '.')) * scale
  return plainNumber(value >= 10 ? Math.round(value * 2) / 2 : Number(value.toPrecision(2)))
}
