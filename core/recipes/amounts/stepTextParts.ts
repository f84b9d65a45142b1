import type { Amount, StepMeasure, VolumeConvention } from '../records/recordContents'
import { displayRecipeAmount } from './displayRecipeAmount'
import { formatRecipeAmount } from './formatRecipeAmount'
import { plainNumber } from './localeNumber'
import { isSameUnit } from './recipeUnits'
import type { RecipeUnits } from './recipeUnitsSetting'
import { checkedStepMeasures, measuredBy } from './stepMeasures'
import { numbersInWords } from './writtenNumbers'

export type StepTextPart = {
  text: string
  /** The words of the recipe, where a converted measure stands for them. */
  from: string | null
}

type Reading = {
  units: RecipeUnits
  locale: string
  /** Of the recipe, whose steps are in the same cups as its ingredients. */
  volumeConvention?: VolumeConvention | null
}

/** A step with its measures in the units that the person reads. */
export function stepTextParts(
  text: string,
  measures: readonly StepMeasure[] | undefined,
  reading: Reading,
): StepTextPart[] {
  if (reading.units === 'original' || !measures) return [{ text, from: null }]

  const parts: StepTextPart[] = []
  let end = 0
  const kept = checkedStepMeasures(text, measures)
  kept.forEach((measure, index) => {
    const isSaidTwice =
      saysTheSame(text, kept[index - 1], measure) || saysTheSame(text, measure, kept[index + 1])
    const words = text.slice(measure.start, measure.end)
    const converted = isSaidTwice ? null : convertedWords(words, measure, reading)
    if (!converted) return
    parts.push({ text: text.slice(end, measure.start), from: null })
    parts.push({ text: converted, from: words })
    end = measure.end
  })
  parts.push({ text: text.slice(end), from: null })
  const written = parts.filter((part) => part.text !== '')
  return written.length > 0 ? written : [{ text, from: null }]
}

/** The step as it is read out. */
export function stepTextLabel(parts: readonly StepTextPart[]): string {
  return parts
    .map(({ text, from }) => (from === null ? text : `${text} (from the recipe: ${from})`))
    .join('')
}

export function stepMeasureFromLine(words: string): string {
  return `From the recipe: ${words}`
}

/** "200 g (7 oz)" gives both systems already. */
function saysTheSame(
  text: string,
  first: StepMeasure | undefined,
  second: StepMeasure | undefined,
): boolean {
  if (!first || !second || measuredBy(first) !== measuredBy(second)) return false
  if (isSameUnit(first.unit, second.unit)) return false
  return /^(?:\s*[([/=]\s*|\s+or\s+)$/i.test(text.slice(first.end, second.start))
}

/** A pan of "9x13 inches" has two lengths, both in one measure. */
function convertedWords(words: string, measure: StepMeasure, reading: Reading): string | null {
  const isSize = measure.kind === 'length' && /\d\s*-?\s*(?:[x×]|by)\s*-?\s*\d/i.test(words)
  if (!isSize) return convertedMeasure(measure, reading)
  const sides = numbersInWords(words).map((value) =>
    convertedMeasure({ ...measure, value, upperValue: null }, reading),
  )
  return sides.every((side) => side !== null) ? sides.join(' x ') : null
}

function convertedMeasure(
  measure: StepMeasure,
  { units, locale, volumeConvention }: Reading,
): string | null {
  const { value, upperValue = null, unit } = measure
  const numbers = [value, upperValue].flatMap((end) => (end === null ? [] : [plainNumber(end)]))
  const source: Amount = {
    value,
    upperValue,
    unit,
    text: `${numbers.join('–')} ${unit}`,
    volumeConvention: volumeConvention ?? 'us',
  }
  const { status, amount } = displayRecipeAmount(source, 1, units)
  return status === 'converted'
    ? formatRecipeAmount(amount, locale, { source, converted: true, kitchen: true })
    : null
}
