import { addToGroup } from '../../values/addToGroup'
import { groupBy } from '../../values/groupBy'
import {
  type EquipmentLine,
  type IngredientLine,
  type StepLine,
  type StepMeasure,
  stepMeasureSchema,
} from '../records/recordContents'
import { bareHeatsIn } from './bareHeats'
import { isPartOfFood, nameBefore, plainName } from './findNameAtEnd'
import { MEASURE_UNITS, recipeUnitName } from './recipeUnits'
import { splitPreparation } from './splitPreparation'
import { checkedStepMeasures, isDegree } from './stepMeasures'
import { longestTime } from './stepTimes'
import { numbersInWords, WRITTEN_NUMBER } from './writtenNumbers'

const NUMBER = `(?:${WRITTEN_NUMBER})`
/** The sides of a pan before the last one: "9x" in "9x13-inch", "9 by" in "9 by 13 inches" */
const SIDES = `(?:${NUMBER}\\s*-?\\s*(?:[x×]|by)\\s*-?\\s*){1,2}`
const UNIT = '(?:degrees?|[°º])\\s*(?:fahrenheit|celsius|[cf])|[°º]|fl\\.? oz|["″”]|\\p{L}+'
const MEASURE = new RegExp(
  `(${SIDES})?(${NUMBER})(?:(?:-(?=\\s))?\\s*(?:-|–|to)\\s*(${NUMBER}))?\\s*-?\\s*(${UNIT})(?![\\p{L}\\p{N}])`,
  'giu',
)
/** "In" can also be a word: "Bake 2 in the oven" isn't a length, but "23cm/9in" is. */
const UNCLEAR = /^in$/i
const MAX_MEASURES = 20
/** Longer ingredient names are cut to their last words, because searching for many long names would be slow. */
const MAX_NAME_WORDS = 6
const MAX_OCCURRENCES = 20
/** French, Spanish and Italian put the food first: "parmesan râpé", "aceite de oliva". */
const ROMANCE_ARTICLE = /(?<!\p{L})(?:(?:les?|la|los?|las|el|il|gli)(?!\p{L})|l['’])/iu
/** "L'ail", "dell'olio" */
const ELIDED_ARTICLE = /(?<!\p{L})(?:d|l|un|(?:a|da|de|ne|su)ll)['’](?=\p{L})/giu
/** Words after a food that make another food of it: "olive oil" isn't olives, and "chicken stock" isn't chicken. */
const MADE_FROM_FOOD = ['oil', 'stock', 'broth']
/** The comma in "flour, oil and salt": the oil isn't made from flour. */
const PAUSE_BEFORE_OIL = new RegExp(
  String.raw`[^\p{L}\p{N}\s-]\s*(?=${MADE_FROM_FOOD.join('|')})`,
  'giu',
)
/** "Simmer the curry" doesn't mean its curry leaves, and "the pot" is no stock pot. */
const NO_FOODS = ['curry', 'pot']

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
  const measures = matches.flatMap((match) => {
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
    // "2 x 400 g" means two of 400 g.
    const start = match.index + (kind === 'length' ? 0 : sides.length)
    const end = match.index + whole.length
    const hasStop = /^\.\s\p{Ll}/u.test(text.slice(end, end + 3))
    const measure = { start, end: hasStop ? end + 1 : end, value, upperValue }
    // Drops numbers that are out of range, because pages can contain anything.
    return stepMeasureSchema.safeParse({ ...measure, unit, kind }).data ?? []
  })
  return checkedStepMeasures(text, [...measures, ...bareHeatsIn(text, measures)])
}

type Name = { line: IngredientLine; stems: readonly string[] }

type Lines = {
  ingredients: readonly IngredientLine[]
  equipment: readonly EquipmentLine[]
  steps: readonly StepLine[]
}

export function linkIngredientsAndTools({ ingredients, equipment, steps }: Lines): StepLine[] {
  const names = ingredients.map((line) => ({ line, stems: stemsOfName(line.text) }))
  const tools = equipment.map((line) => ({ line, stems: stemsOf(line.text) }))
  const isNounFirst =
    steps.filter(({ text }) => ROMANCE_ARTICLE.test(text)).length * 2 > steps.length
  const shortNames = names.flatMap(({ line, stems }) =>
    shortNamesOf(stems, { isNounFirst }).map((stem) => ({ line, stems: [stem] })),
  )
  const byShortName = groupBy(shortNames, ({ stems }) => stems.at(-1) ?? '')
  const isOnly = ({ stems }: Name) => byShortName.get(stems.at(-1) ?? '')?.length === 1
  const byFullName = groupBy(
    names.filter(({ stems }) => stems.length > 1),
    ({ stems }) => stems.join(' '),
  )
  const ambiguous = [...byShortName.values(), ...byFullName.values()].filter(
    (similar) => similar.length > 1,
  )
  // "The oil" is clear if the recipe has only one oil.
  const wanted = [...names, ...shortNames.filter(isOnly)]
  const used = steps.map(({ text }) => {
    const countOf = createStemsCounter(stemsOf(text.replace(PAUSE_BEFORE_OIL, ' and ')))
    const named = wanted
      .filter(({ stems }) => countOf(stems) > 0)
      // "Icing sugar" isn't "sugar".
      .filter(({ stems }, _, all) =>
        all.every(
          (other) => !isPartOf(stems, other.stems) || countOf(other.stems) < countOf(stems),
        ),
      )
    const foundLines = new Set(named.map(({ line }) => line))
    const inFull = new Set(named.flatMap(({ line, stems }) => (stems.length > 1 ? line : [])))
    const part = mainPart(names.filter((name) => isOnly(name) && foundLines.has(name.line)))
    for (const similar of ambiguous) {
      const stems = similar[0]?.stems ?? []
      const isInFull = similar.some(({ line }) => inFull.has(line))
      if (countOf(stems) === 0 || isInFull !== stems.length > 1) continue
      const [match, another] = similar.filter(({ line }) => line.group === part)
      if (!match || another) continue
      // In a step for the dough, "the butter" is that of the dough and not that of the filling.
      for (const { line } of similar) foundLines.delete(line)
      foundLines.add(match.line)
    }
    return {
      ingredients: foundLines,
      tools: tools.filter(({ stems }) => countOf(stems) > 0).map(({ line }) => line),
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
      // If several steps use an ingredient, it is unknown how much each takes.
      .flatMap((line) => useOf(line, counts.get(line) === 1)),
    equipmentIds: (used[index]?.tools ?? []).flatMap(({ id }) => id ?? []),
  }))
}

/** The part of the dish that most of these ingredients belong to. Undefined if that is unclear. */
function mainPart(names: readonly Name[]): string | null | undefined {
  const parts = [...groupBy(names, ({ line }) => line.group)]
  const [most, next] = parts.toSorted(([, a], [, b]) => b.length - a.length)
  return most && most[1].length > Math.max(1, next?.[1].length ?? 0) ? most[0] : undefined
}

function useOf({ id, amount }: IngredientLine, isWhole: boolean) {
  return id ? [{ id, ingredientId: id, amount: isWhole ? amount : null }] : []
}

function stemsOfName(text: string): string[] {
  const name = nameBefore(text.replace(/\([^()]*\)/g, ' '), /,|\b(?:for|with)\b/)
  return stemsOf(splitPreparation(name.trim()).name).slice(-MAX_NAME_WORDS)
}

/** The single words that a step may use for an ingredient: "oil" for "olive oil", "garlic" for "garlic cloves". */
function shortNamesOf(
  stems: readonly string[],
  { isNounFirst }: { isNounFirst: boolean },
): string[] {
  const last = stems.at(-1) ?? ''
  const names = new Set([last])
  // "Mushroom stems and pieces", "pecan halves or pieces"
  const isFood = (stem: string) => !/^(?:and|or)$/.test(stem) && !isPartOfFood(stem)
  if (isPartOfFood(last)) names.add(stems.findLast(isFood) ?? last)
  if (isNounFirst) names.add(stems[0] ?? last)
  return [...names].filter((name) => !NO_FOODS.includes(name))
}

function isPartOf(stems: readonly string[], longer: readonly string[]): boolean {
  return longer.length > stems.length && stems.every((stem) => longer.includes(stem))
}

/**
 * Returns a function that counts how often a text names a food or tool. It searches an index of the
 * text, because searching the whole text for each ingredient would take too long.
 */
function createStemsCounter(text: readonly string[]): (stems: readonly string[]) => number {
  const indexes = new Map<string, number[]>()
  for (const [index, stem] of text.entries()) addToGroup(indexes, stem, index)
  return (stems) => {
    const starts = indexes.get(stems[0] ?? '')?.slice(0, MAX_OCCURRENCES) ?? []
    return starts.filter(
      (start) =>
        stems.every((stem, index) => stem === text[start + index]) &&
        !MADE_FROM_FOOD.includes(text[start + stems.length] ?? ''),
    ).length
  }
}

/** The words of a text without plural endings, so that "egg" equals "eggs", and "chilli" equals "chillies". */
function stemsOf(text: string): string[] {
  return plainName(text.replace(ELIDED_ARTICLE, ' '))
    .split(' ')
    .filter((word) => word !== '')
    .map((word) => word.replace(/^(chill?i)e$/, '$1'))
}
