import type { Amount, StepMeasure, VolumeConvention } from '../records/recordContents'
import { bareHeatsIn } from './bareHeats'
import { displayRecipeAmount } from './displayRecipeAmount'
import { formatRecipeAmount } from './formatRecipeAmount'
import { plainNumber } from './localeNumber'
import { isSameUnit } from './recipeUnits'
import type { RecipeUnits } from './recipeUnitsSetting'
import { type CountedFood, stepAmounts } from './stepAmounts'
import { checkedStepMeasures, measuredBy } from './stepMeasures'
import { GLYPHS, numbersInWords } from './writtenNumbers'

export type StepTextPart = {
  text: string
  /** The recipe's own words, if `text` is a converted or scaled measure. */
  from: string | null
}

type ReaderOptions = {
  units: RecipeUnits
  locale: string
  scale?: number
  foods?: () => readonly CountedFood[]
  volumeConvention?: VolumeConvention | null
  /** The unit of the recipe's other temperatures. Null if that is unclear. */
  heatScale?: () => string | null
}

/** "9x13", "8½ by 4½" */
const SIDES = new RegExp(`[\\d${GLYPHS}]\\s*-?\\s*(?:[x×]|by)\\s*-?\\s*[\\d${GLYPHS}]`, 'i')
/** In "2 x 20cm tins", the 2 counts tins. A first number above this limit is a length: "9x13". */
const MAX_TINS = 8

type Replaced = { start: number; end: number; text: string }

/** Scales a step's amounts to other servings and converts its measures to the reader's units. */
export function stepTextParts(
  text: string,
  measures: readonly StepMeasure[] | undefined,
  options: ReaderOptions,
): StepTextPart[] {
  const { units, locale, scale = 1, foods = () => [], heatScale } = options
  const checked =
    units === 'original' || !measures
      ? []
      : checkedStepMeasures(text, [...measures, ...bareHeatsIn(text, measures, heatScale)])
  const mayBePackages = checked.some(({ upperValue }) => upperValue)
  const found = scale === 1 && !mayBePackages ? [] : stepAmounts(text, foods())
  const packages = found.flatMap(({ packed, isFixed, start, end, scaled }): Replaced[] => {
    if (isFixed) return scale === 1 ? [] : [{ start, end, text: scaled(scale, locale) }]
    // "2-15 oz cans" means two cans of 15 oz, not a range from 2 to 15 oz.
    const isNoRange = checked.some((measure) => measure.start === start && measure.upperValue)
    if (!packed || (scale === 1 && !isNoRange)) return []
    return [{ start, end, text: writeAmount(packed, options).text }]
  })
  const isFree = (one: Omit<Replaced, 'text'>) => !packages.some((other) => overlap(one, other))
  const amounts = scale === 1 ? [] : found.filter(isFree)
  const kept = checked.filter(isFree)
  const converted = kept.flatMap((measure, index): Replaced[] => {
    const belongsToNeighbour =
      belongTogether(text, kept[index - 1], measure) ||
      belongTogether(text, measure, kept[index + 1])
    const { start, end } = measure
    const isScaled = amounts.some((amount) => overlap(amount, measure))
    const words = belongsToNeighbour
      ? null
      : convertedWords(text.slice(start, end), measure, { ...options, scale: isScaled ? scale : 1 })
    return words === null ? [] : [{ start, end, text: words }]
  })
  const scaledAmounts = amounts
    .filter((amount) => !converted.some((measure) => overlap(amount, measure)))
    .map(({ start, end, scaled }): Replaced => ({ start, end, text: scaled(scale, locale) }))
  return withReplaced(text, [...packages, ...converted, ...scaledAmounts])
}

function overlap(one: Omit<Replaced, 'text'>, other: Omit<Replaced, 'text'>): boolean {
  return one.start < other.end && other.start < one.end
}

function withReplaced(text: string, replaced: readonly Replaced[]): StepTextPart[] {
  const parts: StepTextPart[] = []
  let last = 0
  for (const { start, end, text: words } of replaced.toSorted((a, b) => a.start - b.start)) {
    const before = text.slice(last, start)
    const original = text.slice(start, end)
    parts.push({ text: withArticleFor(words, before, original), from: null })
    parts.push({ text: withGrammarOf(before, words), from: original })
    last = end
  }
  parts.push({ text: text.slice(last), from: null })
  const written = parts.filter((part) => part.text !== '')
  return written.length > 0 ? written : [{ text, from: null }]
}

/** Changes "2–4 cups" to "2 and 4 cups" after "between", and "2 cups" to "2 cup" after "a". */
function withGrammarOf(before: string, words: string): string {
  if (/\bbetween\s+$/i.test(before)) return words.replace('–', ' and ')
  return /\ban?\s+$/i.test(before) ? words.replace(/ cups$/, ' cup') : words
}

/**
 * Changes "an" to "a" or back if the new number needs it: "an 8-inch tin" becomes "a 20 cm tin". Otherwise "an" stays,
 * because it may be a German word: "an 200 g Mehl".
 */
function withArticleFor(number: string, before: string, original: string): string {
  const needsAn = (written: string) => /^(?:8|1[18](?!\d))/.test(written)
  if (needsAn(number) === needsAn(original)) return before
  return before.replace(/(?<!\p{L})(a)n?(?=\s$)/iu, needsAn(number) ? '$1n' : '$1')
}

/** The step's text for screen readers. */
export function stepTextLabel(parts: readonly StepTextPart[]): string {
  return parts
    .map(({ text, from }) => (from === null ? text : `${text} (from the recipe: ${from})`))
    .join('')
}

export function stepMeasureFromLine(words: string): string {
  return `From the recipe: ${words}`
}

/**
 * Whether two measures belong together, so that neither is converted: "200 g (7 oz)" already gives
 * both systems, and "1 lb 4 oz" is one amount.
 */
function belongTogether(
  text: string,
  first: StepMeasure | undefined,
  second: StepMeasure | undefined,
): boolean {
  if (!first || !second || measuredBy(first) !== measuredBy(second)) return false
  if (isSameUnit(first.unit, second.unit)) return false
  return /^(?:\s*[([/=,]\s*|\s+or\s+|\.?\s+)$/i.test(text.slice(first.end, second.start))
}

/** Converts a measure. A size such as "9x13 inches" is one measure with two lengths to convert. */
function convertedWords(
  words: string,
  measure: StepMeasure,
  options: ReaderOptions,
): string | null {
  const isSize = measure.kind === 'length' && SIDES.test(words)
  if (!isSize) return convertedMeasure(measure, options)
  const numbers = numbersInWords(words)
  const [first = 0, second = 0] = numbers
  const sides = numbers.map((value) =>
    convertedMeasure({ ...measure, value, upperValue: null }, options),
  )
  if (numbers.length === 2 && first <= MAX_TINS && first < second / 2)
    return sides[1] ? `${first} x ${sides[1]}` : null
  return sides.every((side) => side !== null) ? sides.join(' x ') : null
}

function convertedMeasure(measure: StepMeasure, options: ReaderOptions): string | null {
  const { value, upperValue = null, unit } = measure
  const numbers = [value, upperValue].flatMap((end) => (end === null ? [] : [plainNumber(end)]))
  const source: Amount = {
    value,
    upperValue,
    unit,
    text: `${numbers.join('–')} ${unit}`,
    volumeConvention: options.volumeConvention ?? 'us',
  }
  const { text, isConverted } = writeAmount(source, options)
  return isConverted ? text : null
}

function writeAmount(source: Amount, { units, locale, scale = 1 }: ReaderOptions) {
  const { status, amount } = displayRecipeAmount(source, scale, units)
  const isConverted = status === 'converted'
  const text = formatRecipeAmount(amount, locale, { source, converted: isConverted, kitchen: true })
  return { text, isConverted }
}
