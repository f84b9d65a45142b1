import { listUnder } from '../../values/listUnder'
import {
  type EquipmentLine,
  type IngredientLine,
  type StepLine,
  type StepMeasure,
  stepMeasureSchema,
} from '../records/recordContents'
import { MEASURE_UNITS, recipeUnitName } from './recipeUnits'
import { checkedStepMeasures, isDegree } from './stepMeasures'
import { longestTime } from './stepTimes'
import { wordsOf } from './wordsOf'
import { numbersInWords, WRITTEN_NUMBER } from './writtenNumbers'

const NUMBER = `(?:${WRITTEN_NUMBER})`
/** The sides of a pan: "9x13-inch", "9 by 13 inches". */
const SIDES = `(?:${NUMBER}\\s*-?\\s*(?:[x×]|by)\\s*-?\\s*){1,2}`
const UNIT = '(?:degrees?|[°º])\\s*(?:fahrenheit|celsius|[cf])|[°º]|fl\\.? oz|["″”]|\\p{L}+'
const MEASURE = new RegExp(
  `(${SIDES})?(${NUMBER})(?:(?:-(?=\\s))?\\s*(?:-|–|to)\\s*(${NUMBER}))?\\s*-?\\s*(${UNIT})(?![\\p{L}\\p{N}])`,
  'giu',
)
/** "Reduce to 350 and bake", "an oven at 350 degrees" */
const BARE_HEAT =
  /(?<=\b(?:oven|bake|roast|broil|grill|(?:pre)?heat|temperature|reduce(?=\s+(?:(?:the\s+)?(?:heat|oven|temperature)|to)\b)|lower|increase|raise|turn|fry(?:er)?)\b[^.;]{0,60}\b(?:to|at)\s+)(\d{3})(?:\s*(?:-|–|to)\s*(\d{3}))?(?:\s*(?:degrees?(?![\p{L}\s]*\b[cf]\b)|[°º](?!\s*[cf]\b)))?(?=\s*(?:[.,;)]|$)|\s(?:for|and|until|then|while|or|in)\b(?!\s\d{3}))/giu
/** No kitchen's oven gets so hot in Celsius. */
const FAHRENHEIT_FROM = 275
/** "Bake 2 in the oven" is no length, that of "23cm/9in" is. */
const UNCLEAR = /^in$/i
const MAX_MEASURES = 20
/** Longer names are sentences, and those of many lines take long to look for. */
const MAX_NAME_WORDS = 6
const MAX_PLACES = 20

/** What a step says beyond its words: how long it takes, and what is measured in it. */
export function readStep(text: string): Omit<StepLine, 'id'> {
  return {
    text,
    ingredientUses: null,
    equipmentIds: [],
    durationSeconds: longestTime(text),
    video: null,
    measures: measuresIn(text),
  }
}

function measuresIn(text: string): StepMeasure[] {
  const matches = text.matchAll(MEASURE).take(MAX_MEASURES).toArray()
  const found = matches.flatMap((match) => {
    const [whole, sides = '', lower = '', upper, word = ''] = match
    const [value] = numbersInWords(lower)
    const [upperValue = null] = upper ? numbersInWords(upper) : []
    const before = text.slice(0, match.index)
    const isHeat = isDegree(value ?? 0, { before, after: word })
    const unit = recipeUnitName(isHeat ? `°${word}` : word)
    const kind = MEASURE_UNITS.get(unit)?.kind
    if (
      value === undefined ||
      !kind ||
      (sides === '' && UNCLEAR.test(word) && !/[/(]$/.test(before))
    )
      return []
    // "2 x 400 g" are two of them.
    const start = match.index + (kind === 'length' ? 0 : sides.length)
    const end = match.index + whole.length
    const hasStop = /^\.\s\p{Ll}/u.test(text.slice(end, end + 3))
    const measure = { start, end: hasStop ? end + 1 : end, value, upperValue }
    // Pages claim any number.
    return stepMeasureSchema.safeParse({ ...measure, unit, kind }).data ?? []
  })
  return checkedStepMeasures(text, [...found, ...bareHeatsIn(text, found)])
}

/** Ovens whose scale a step doesn't name again: it is that of the others in it. */
function bareHeatsIn(text: string, found: readonly StepMeasure[]): StepMeasure[] {
  const scales = new Set(found.flatMap(({ kind, unit }) => (kind === 'temperature' ? unit : [])))
  const [said = null] = scales.size === 1 ? scales : []
  const matches = text.matchAll(BARE_HEAT).take(MAX_MEASURES).toArray()
  return matches.flatMap(({ 0: whole, 1: lower, 2: upper, index }) => {
    const value = Number(lower)
    const unit = value >= FAHRENHEIT_FROM ? '°f' : said
    const upperValue = upper ? Number(upper) : null
    const end = index + whole.length
    return unit ? [{ start: index, end, value, upperValue, unit, kind: 'temperature' }] : []
  })
}

type Lines = {
  ingredients: readonly IngredientLine[]
  equipment: readonly EquipmentLine[]
  steps: readonly StepLine[]
}

/** Links the steps with the ingredients and the tools that they name. */
export function withUses({ ingredients, equipment, steps }: Lines): StepLine[] {
  const names = ingredients.map((line) => ({ line, words: nameOf(line.text) }))
  const tools = equipment.map((line) => ({ line, words: wordsOf(line.text) }))
  const lastWords = names.map(({ words }) => stemOf(words.at(-1) ?? ''))
  const used = steps.map(({ text }) => {
    const countOf = counter(wordsOf(text))
    const whole = names
      .map((name) => ({ ...name, count: countOf(name.words) }))
      .filter(({ count }) => count > 0)
      // "Icing sugar" is no sugar.
      .filter(({ words, count }, _, all) =>
        all.every((other) => !isPartOf(words, other.words) || other.count < count),
      )
    const short = names.filter(({ words }) => {
      const last = words.at(-1)
      // "The oil" is unclear where there are two.
      const stem = stemOf(last ?? '')
      const isOnly = last && lastWords.indexOf(stem) === lastWords.lastIndexOf(stem)
      return isOnly && countOf([last]) > 0
    })
    return {
      ingredients: new Set([...whole, ...short].map(({ line }) => line)),
      tools: tools.filter(({ words }) => countOf(words) > 0).map(({ line }) => line),
    }
  })
  const counts = new Map<IngredientLine, number>()
  for (const line of used.flatMap((step) => [...step.ingredients])) {
    counts.set(line, (counts.get(line) ?? 0) + 1)
  }
  return steps.map((step, index) => ({
    ...step,
    ingredientUses: ingredients
      .filter((line) => used[index]?.ingredients.has(line))
      // In a second step nobody knows how much of it is left.
      .flatMap((line) => useOf(line, counts.get(line) === 1)),
    equipmentIds: (used[index]?.tools ?? []).flatMap(({ id }) => id ?? []),
  }))
}

function useOf({ id, amount }: IngredientLine, isWhole: boolean) {
  return id ? [{ id, ingredientId: id, amount: isWhole ? amount : null }] : []
}

function nameOf(text: string): string[] {
  const name = text.replace(/\([^()]*\)/g, ' ').split(/,|\bfor\b/)[0] ?? ''
  return wordsOf(name).slice(-MAX_NAME_WORDS)
}

function isPartOf(words: readonly string[], longer: readonly string[]): boolean {
  return longer.length > words.length && words.every((word) => longer.includes(word))
}

/** Tells how often a text has words side by side. Looking at each place would take too long. */
function counter(text: readonly string[]): (words: readonly string[]) => number {
  const stems = text.map(stemOf)
  const places = new Map<string, number[]>()
  for (const [place, stem] of stems.entries()) listUnder(places, stem, place)
  return (words) => {
    const [first, ...rest] = words.map(stemOf)
    const starts = (places.get(first ?? '') ?? []).slice(0, MAX_PLACES)
    return starts.filter((place) => rest.every((stem, at) => stem === stems[place + 1 + at])).length
  }
}

/** The same for "egg" and "eggs", "tomato" and "tomatoes". */
function stemOf(word: string): string {
  return word.replace(/e?s$/, '')
}
