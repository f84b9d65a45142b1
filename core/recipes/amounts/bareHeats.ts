import type { StepMeasure } from '../records/recordContents'
import { recipeUnitName } from './recipeUnits'

const NUMBERS = String.raw`(\d{3})(?:\s*(?:-|–|to)\s*(\d{3}))?`
/** Many people misspell "Fahrenheit" and "Celsius". */
const DEGREES = String.raw`[\s-]*(?:degrees?\b|[°º])(?!\s*(?:[cf]s?\b|cel|centi|fa[hr]))`
/** "Reduce to 350 and bake", "an oven at 350 degrees", "Bake in a 350 degree oven" */
const OF_OVEN = new RegExp(
  String.raw`(?<=\b(?:oven|bake|roast|broil|grill|(?:pre)?heat|temperature|reduce(?=\s+(?:(?:the\s+)?(?:heat|oven|temperature)|to)\b)|lower|increase|raise|turn|fry(?:er)?)\b[^.;]{0,60}\b(?:to|at|in(?:\s+an?)?)\s+)${NUMBERS}(?:${DEGREES})?(?=\s*(?:[.,;)]|$)|\s(?:for|and|until|then|while|or|in|oven)\b(?!\s\d{3}))`,
  'giu',
)
/**
 * "Until it reaches 165 degrees", but not "rotate it 180 degrees". Looks for digits first, because checking the words
 * before every letter would be slow.
 */
const IN_DEGREES = new RegExp(
  String.raw`(?<![\d.,/])(?=\d{3})(?<!\b(?:rotat|turn)(?:e|ed|ing)?\b[^.;]{0,40})${NUMBERS}${DEGREES}`,
  'giu',
)
/** From this temperature on, a number without a scale must be in Fahrenheit. */
const MIN_FAHRENHEIT = 275
const MAX_HEATS = 20

/**
 * Finds temperatures without a scale. High ones must be in Fahrenheit. Lower ones get the scale that the rest of the
 * step uses, or else the rest of the recipe.
 */
export function bareHeatsIn(
  text: string,
  found: readonly StepMeasure[],
  scaleOfRecipe: () => string | null = () => null,
): StepMeasure[] {
  const matches = [OF_OVEN, IN_DEGREES].flatMap((pattern) =>
    text.matchAll(pattern).take(MAX_HEATS).toArray(),
  )
  return matches.flatMap(({ 0: whole, 1: lower, 2: upper, index }) => {
    const value = Number(lower)
    const unit = value >= MIN_FAHRENHEIT ? '°f' : (onlyScaleOf(found) ?? scaleOfRecipe())
    const upperValue = upper ? Number(upper) : null
    const end = index + whole.length
    return unit ? [{ start: index, end, value, upperValue, unit, kind: 'temperature' }] : []
  })
}

/** Null if the temperatures are in both scales, or if there are none. */
export function onlyScaleOf(measures: readonly StepMeasure[]): string | null {
  const heats = measures.filter(({ kind }) => kind === 'temperature')
  const scales = new Set(heats.map(({ unit }) => recipeUnitName(unit)))
  const [scale = null] = scales
  return scales.size === 1 ? scale : null
}
