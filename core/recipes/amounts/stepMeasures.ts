import { escapePattern } from '../../values/escapePattern'
import type { StepMeasure } from '../records/recordContents'
import { isSameUnit, MEASURE_UNITS, recipeUnitName } from './recipeUnits'
import { unitAt } from './unitAt'
import {
  europeanNotationFactor,
  GLYPHS,
  numbersInWords,
  TO_SIGNS,
  TO_WORDS,
  WRITTEN_NUMBER,
} from './writtenNumbers'

const unitInWords = new Map(
  [...MEASURE_UNITS].map(([name, { aliases }]) => {
    const spellings = [name, ...aliases].map(escapePattern).join('|')
    return [name, new RegExp(String.raw`(?<!\p{L})(?:${spellings})(?!\p{L})`, 'u')]
  }),
)

/** A temperature without a scale: "350", "350 degrees" */
const BARE_HEAT = /^\d{3}(?:\s*(?:-|–|to)\s*\d{3})?(?:\s*(?:degrees?|[°º]))?$/i
/** From this number up, "C" means degrees and not cups, because no recipe needs so many cups. */
const MIN_OVEN_DEGREES = 40
/** The same for a capital "C" without a full stop, as in "70F (21C)". Cups are mostly written "c." or "cups". */
const MIN_ROOM_DEGREES = 18
const BEFORE_HEAT =
  /\b(?:at|until|below|above|under|over|than|bei|auf|à|(?:cool|heat|chill|warm|down|reach(?:es)?|hits?)(?:\s+\S+)?(?:\s+to)?)\s*$/i

/** True for "180 C" and "at 4C", but not for "2 C flour", which means cups. */
export function isDegree(value: number, { before, after }: { before: string; after: string }) {
  const minDegrees = /^\s?C\b(?!\.)/.test(after) ? MIN_ROOM_DEGREES : MIN_OVEN_DEGREES
  return /^\s?[cf]\b/i.test(after) && (value >= minDegrees || BEFORE_HEAT.test(before))
}

/** Keeps the measures that really occur in the step's text, in order and without overlaps. */
export function checkedStepMeasures(text: string, measures: readonly StepMeasure[]): StepMeasure[] {
  const kept: StepMeasure[] = []
  let end = 0
  const whole = measures.map((measure) => withLowerEnd(text, measure))
  for (const measure of whole.toSorted((a, b) => a.start - b.start)) {
    if (measure.start < end || measure.end > text.length || !isInText(text, measure)) continue
    kept.push(measure)
    end = measure.end
  }
  return kept
}

const LOWER_END = new RegExp(
  String.raw`(?<![\d.,/])(${WRITTEN_NUMBER})\s*(?:${TO_SIGNS}|\s(?:${TO_WORDS})\s|(?<=\bbetween\s+\S+\s)and\s)\s*$`,
  'i',
)

/** Adds the lower end of a range such as "1 or 2 cups" if only "2 cups" was marked as a measure. */
function withLowerEnd(text: string, measure: StepMeasure): StepMeasure {
  const { start, value, upperValue } = measure
  const [words = '', number = ''] = LOWER_END.exec(text.slice(Math.max(0, start - 30), start)) ?? []
  const [lower = value] = numbersInWords(number)
  // In "Gas mark 6 or 200°C", 6 isn't the lower end of a range.
  const isOtherScale = measure.kind === 'temperature' && lower * 1.5 < value
  if (upperValue || lower >= value || isOtherScale) return measure
  return { ...measure, start: start - words.length, value: lower, upperValue: value }
}

export function measuredBy({ kind }: StepMeasure): 'temperature' | 'length' | 'food' {
  return kind === 'temperature' || kind === 'length' ? kind : 'food'
}

/** Matches the text before "13-inch" in "9x13-inch", because "13-inch" isn't a length by itself. */
const SIDES_BEFORE = new RegExp(
  `[\\d${GLYPHS}](?:["″”](?=[x×])|\\s*-?\\s*)(?:[x×]|by)\\s*-?\\s*$`,
  'i',
)
/** Matches the text before the second number in "5- or 6-quart" and "3 of the 4 cups". */
const RANGE_BEFORE = /\d(?:-\s(?:to|or)|\s+of\s+the)\s$/i

function isInText(text: string, measure: StepMeasure): boolean {
  const words = text.slice(measure.start, measure.end)
  const before = text.slice(Math.max(0, measure.start - 10), measure.start)
  const unit = recipeUnitName(measure.unit)
  // "-18°C" isn't 18 °C.
  const isBelowZero = /(?:^|[\s(])[-−–]$/.test(before)
  const isHeat =
    unit === 'cup' && isDegree(measure.value, { before, after: words.replace(/^[^\p{L}]+/u, '') })
  const isSecondPart =
    RANGE_BEFORE.test(before) || (measuredBy(measure) === 'length' && SIDES_BEFORE.test(before))
  // A "12-cup muffin tin" has twelve cups, which isn't a volume.
  const isCounted =
    unit === 'cup' && /^\s*(?:muffin|cupcake|popover)/i.test(text.slice(measure.end))
  // "1/2 c. à café" is a teaspoon.
  const [written = ''] = /\p{L}+\.?$/u.exec(words) ?? []
  const isSpoon =
    unit === 'cup' &&
    !isSameUnit(unitAt(text.slice(measure.end - written.length))?.unit ?? null, unit)
  return (
    !isBelowZero &&
    !isHeat &&
    !isSpoon &&
    europeanNotationFactor(words, unit) === 1 &&
    !isSecondPart &&
    !isCounted &&
    isFittingKind(unit, measure) &&
    hasNumbers(words, measure) &&
    (Boolean(unitInWords.get(unit)?.test(words.toLowerCase())) || BARE_HEAT.test(words))
  )
}

function isFittingKind(unit: string, measure: StepMeasure): boolean {
  const kind = MEASURE_UNITS.get(unit)?.kind
  const wanted = measuredBy(measure)
  return wanted === 'food' ? kind === 'mass' || kind === 'volume' : kind === wanted
}

function hasNumbers(words: string, { value, upperValue }: StepMeasure): boolean {
  const numbers = numbersInWords(words)
  const lower = numbers.findIndex((number) => isSameNumber(number, value))
  if (lower < 0) return false
  if (upperValue === null || upperValue === undefined) return true
  return (
    upperValue > value &&
    numbers.some((number, index) => index !== lower && isSameNumber(number, upperValue))
  )
}

function isSameNumber(written: number, value: number): boolean {
  return Math.abs(written - value) <= 1e-6 * Math.max(1, Math.abs(value))
}
