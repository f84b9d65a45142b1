import { escapePattern } from '../../values/escapePattern'
import type { Amount } from '../records/recordContents'
import { isPackage } from './countedUnits'
import { nameBefore } from './findNameAtEnd'
import { kitchenNumber } from './kitchenNumbers'
import { withoutPluralEnding } from './plainWords'
import { type AmountInText, findAmounts, isOtherNumber, withFood } from './scaleAmountsInText'
import { AND_PART, SPELLED_COUNTS, spelledValue } from './spelledNumbers'
import { splitPreparation } from './splitPreparation'
import { unitAt } from './unitAt'
import { writeRange } from './writeRecipeMeasure'
import { countedRange, GLYPHS, TO_SIGNS, TO_WORDS, WRITTEN_NUMBER } from './writtenNumbers'

const NONE: Amount = {
  value: null,
  upperValue: null,
  unit: null,
  text: '',
  volumeConvention: null,
}

/**
 * Before a total amount, which is scaled even if "each" follows: "Divide 2 tbsp jam among them, on
 * one side of each"
 */
const DIVIDED = /\b(?:divide|split|among|between)\s+$/i
/** Before an amount that is used for each piece: "Fill each with 1 tbsp", but not "beating after each, add ½ cup" */
const EACH_BEFORE =
  /(?<!\b(?:after|between)\s+)\b(?:each|every|everybody|everyone|per|jeweils|pro person|chaque)\b|\bworking\b.*\bat a time\b/i
/** Before an amount for a fixed number of people: "For 2 people take 1 cup" */
const FOR_FIXED_SERVINGS = /\bfor \d+ (?:people|persons|servings|portions)\b|\bif doubling\b/i
/**
 * After an amount that is used for each piece: "1 tbsp of filling on each round", but not "½ tsp each of salt and
 * pepper"
 */
const EACH_AFTER =
  /\b(?:for|in|into|on|onto|of|to|over|around)\s+(?:\p{L}+ing\s+)?(?:each|every)\b|\bper\b|^\s+(?:[\p{L}-]+\s+){1,3}each\s*(?:[.,;)]|$)/iu
const PIECE = String.raw`(?:[\p{L}-]+\s+){0,2}?(?:wrapper|tortilla|round|circle|pancake|cr[eê]pe|wonton|slice|bun|taco|pita|leaf|skin|patty|burger)`
/** An amount that is used for one piece: "¼ cup onto a warm tortilla" and "1 tbsp in the middle of the wrappers" */
const ON_PIECE = new RegExp(
  String.raw`\b(?:on|onto|in|into|down|over|along)\s+(?:(?:the\s+)?(?:cent(?:er|re)|middle|edge|end)\s+of\s+${PIECE}s?|(?:an?|one)\s+${PIECE})\b`,
  'iu',
)
/** A portion of batter, as in "¼ cup batter onto the griddle". More servings need more portions, not larger ones. */
const SPOONED =
  /^[^.,;]{0,25}(?:cups?|spoons?|tbsps?|tsps?|ml)\b\.?\)?\s+(?:of\s+)?(?:the\s+)?(?:\p{L}+\s+)?(?:batter|dough|filling)\b/iu
const OF_BALL =
  /^\s+(?:of\s+)?(?:the\s+)?(?:\p{L}+\s+)?mixture\b.*\b(?:balls?|patty|patties|rounds?|flatten)\b/iu
/**
 * The size of a tool or piece: "900g/2lb loaf tin", "(6½ litres) slow cooker", "80 g pieces", "1 tbsp-sized balls", "10
 * lb pressure"
 */
const OF_SIZE =
  /^\)?(?:\s*\([^()]{1,20}\))?[\s/]*(?:(?!(?:to|in|into|on|of|the|an?|and|for|from|with)\b)[\p{L}\d½]+[\s/-]+){0,3}(?:tin|\p{L}*pan|dish|basin|jar|bowl|pot|casserole|oven|cooker|mou?ld|ramekin|skillet|jug|container|measure|scoop|measuring\s+cup|pressure)s?\b(?!\s+(?:juices|drippings))|^\s+(?:pieces|portions|balls|chunks|mounds|dollops|scoops|or\s+(?:larger|bigger))\b|^[\s-]sized\b/iu
/**
 * Before an amount that is the size of a piece: "Balls of roughly 60 g", "shape into 60 g pucks",
 * "drop by 2 tablespoons", "scale at 450 g", "a scoop (3 tbsp)", but not "to form a paste and stir into 500 ml stock"
 */
const BEFORE_SIZE =
  /\b(?:(?:balls|pieces|portions|patties|rounds)\s+of(?:\s+(?:about|roughly|around))?|(?:shape|form|divide)\s+(?:(?!(?:an?|and)\b)[a-z]+\s+){0,4}into|drop(?:ped)?\s+by|scoop\s*\((?:about)?|scaled?\s+(?:at|to)|(?:boules|pâtons|morceaux|portions)\s+de|(?:kugeln|stücken?|portionen|brötchen)\s+(?:à|von|zu))\s*$/iu
/** Before a measure that may be the size of a vessel: "Pour into a 500 ml jar" */
const BEFORE_VESSEL = new RegExp(
  String.raw`\b(?:in|into|between|among|use|fill|grease|butter|line|steri\p{L}+)\s+(?:(?:the|an?|${SPELLED_COUNTS})\s+(?:\p{L}+\s+)?)?$`,
  'iu',
)
const TOOLS = /\b(?:baking|cookie)\s+sheets?\b/i
/**
 * A share of an ingredient, which stays the same: "¼ of the butter", "½ the eggs", "into 1/8 parts", "2/3 des Teiges",
 * "1/3 du fromage"
 */
const SHARE = /^(?:[½¼¾⅓⅔]|\d\/\d)\s+(?:(?:of|the|parts|de[rsn]?|du|vo[mn])\b|d['’])(?!\s+an?\s)/
const COUNT = String.raw`(?:${WRITTEN_NUMBER}|(?:${SPELLED_COUNTS})\b)`
const COUNTS = new RegExp(COUNT, 'gi')
/** "3", and "two or three" */
const COUNT_OR_RANGE = String.raw`${COUNT}(?:\s*(?:${TO_SIGNS}|(?:${TO_WORDS})\s)\s*${COUNT})?`
const NUMBERS = String.raw`(?<![\p{L}\p{N}.,:/-])(?!0)${COUNT_OR_RANGE}`
const FURTHER_PART = new RegExp(`^${AND_PART}`, 'i')
/** The number or range that a text begins with: "3", "two or three", "1 and 2" (after "between") */
const NUMBERS_FIRST = new RegExp(`^${COUNT_OR_RANGE}(?:\\sand\\s\\d+)?`, 'i')
/** Before a number that is a setting or a reference: "Bake at 200", "repeat step 2", "turn the heat to 5" */
const BEFORE_SETTING =
  /(?<!\p{L})(?:(?:at|since|oven|steps?|notes?|tips?|recipe|page|speed|level|power|mark|gas|number|no\.?|sizes?|setting|stage|part|option|method|fig(?:\.|ure)?|photo|picture|day|week|rack|timer|stufe|bei|auf|thermostat|th\.?|schritt|étape|paso)(?:\s+\d+\s*(?:[-–&,]|to|and|or))?|(?:(?:pre|re)?heat|oven|mixer|temperature|dial|speed|hob|burner|return|reduce|increase|raise|lower|turn|set)\b[^.,;]{0,30}\bto)\s*$/iu
/** After a number that doesn't count food: "bake at 350 until the cheese melts", "2 forks" */
const NO_FOOD =
  /^\s+(?:(?:until|while|when|with|without|and|or|the|for|from|in|into|on|to|then|if|but|as|so|is|are|like|before|after|over|under|fan|times?|turns?|people|hands|forks?|knives|bowls?|pans?|pots?|trays?|plates?|halves|edges|sides?|layers?|batches|calories)\b|\p{L}+\s+at\s+a\s+time\b)/iu
const YEAR = /^(?:19|20)\d\d$/
/** "Toss it with 2 spoons", but not "with 2 spoons of sugar" */
const SPOONS = /^\s+(?:\p{L}+\s+)?spoons\b(?!\s+of\b)/iu
const WITH = /\b(?:with|using|use)\s*$/i
const PAPER =
  /^\s+(?:large\s+)?(?:sheets|layers|pieces)\s+of\s+(?:baking|parchment|wax|greaseproof|kitchen|paper|foil|plastic)\b/i
const MAX_CONTEXT_LENGTH = 60
/**
 * Numbers of portions and pieces, which are scaled with the servings: "12 small balls", "4 plates". Also numbers whose
 * food is named elsewhere: "the other 4".
 */
const PORTIONS = new RegExp(
  // A match never begins with a space. Otherwise, the lookbehinds would run at each space of a long gap, which takes
  // minutes.
  String.raw`(?=\S)(?:${[
    // "Into 12 small balls"
    String.raw`(?<=\b(?:into|form|shape|makes?|the)\s+(?:(?:about|around)\s+)?)${NUMBERS}(?=\s+(?:[a-z-]+\s+)?(?:balls|meatballs|patties|burgers|portions|pieces|rolls|buns|loaves|cookies|dumplings|rounds|parts|squares|bars|chips|cupcakes|muffins|pancakes|crackers)\b)`,
    // "In 8 Stücke teilen", "en 8 boules"
    String.raw`(?<=\b(?:in|en|zu)\s+(?:etwa\s+|ca\.\s+|environ\s+)?)${NUMBERS}(?=\s+(?:(?:gleich|klein)\p{L}*\s+)?(?:stücke|kugeln|portionen|teile|brötchen|fladen|boules|pâtons|parts|portions|galettes)(?!\p{L}))`,
    String.raw`(?<=\b(?:between|among(?:st)?|onto)\s+(?:the\s+)?)${NUMBERS}(?=\s+(?:[a-z-]+\s+)?(?:plates|bowls|glasses|skewers|cups|ramekins|people)\b)`,
    String.raw`(?<=\b(?:serves|feeds)\s+(?:about\s+)?(?:\d+\s+as\s+[a-z ]{1,20}\s+or\s+)?)${NUMBERS}`,
    // "Slice 1 of the 2 lemons", "the other 4"
    String.raw`${NUMBERS}(?=\s+of\s+the\s+\d)|(?<=\b(?:other|remaining)\s+)(?!\d[/⁄]\d|[${GLYPHS}])${NUMBERS}(?=\s*(?:[,.;)]|$))`,
    // "Zest 1 and juice 2 of the limes"
    String.raw`(?<=\b(?:zest|juice)\s+)${NUMBERS}(?=\s+and\s|\s*(?:[,.;)]|$))`,
  ].join('|')})`,
  'giu',
)
/** In a step whose portions differ, so their number stays: "Divide into 2 parts. To one part, add the cocoa." */
const TO_ONE_PORTION = /\b(?:in)?to (?:one|the (?:first|other|second)) (?:part|portion|piece)\b/i
/**
 * If the recipe has at least this many of a food, a step such as "fill one wrapper" is repeated for each of them, so
 * "one" isn't scaled.
 */
const MIN_COUNT_FOR_REPEATED_STEP = 6
const ONE = /^(?:1|one)\s/i

/** Some pages have whole texts in place of an ingredient's name, which would take minutes to search. */
const MAX_NAME_LENGTH = 200

/** An ingredient, with the names that steps may use for it. */
export type CountedFood = {
  names: readonly string[]
  /** How many the recipe needs. Null if the ingredient isn't counted. */
  count: number | null
}

export function countedFood(
  name: string,
  { unit, value }: Pick<Amount, 'unit' | 'value'>,
): CountedFood {
  const { name: whole } = splitPreparation(nameBefore(name.slice(0, MAX_NAME_LENGTH), /\s*[,(]/))
  const [noun] = /[\p{L}\p{M}]+$/u.exec(whole) ?? []
  const names = noun ? [whole, noun].map(withoutPluralEnding) : []
  return { names, count: unit ? null : value }
}

/** Finds the amounts and numbers of portions that are scaled with the servings, in order. */
export function stepAmounts(text: string, foods: readonly CountedFood[]): AmountInText[] {
  const amounts: AmountInText[] = []
  const isMany = ({ count }: CountedFood) => count !== null && count >= MIN_COUNT_FOR_REPEATED_STEP
  const ofMany = findCounts(text, countPattern(foods.filter(isMany)))
  const oneAfterOther = ofMany.filter(({ start, end }) => ONE.test(text.slice(start, end + 1)))
  const isScaledFood = ({ start }: AmountInText) =>
    countsFood(text, start) && !oneAfterOther.some((one) => one.start === start)
  const ofFew = findCounts(text, countPattern(foods.filter((food) => !isMany(food))))
  const all = [
    ...(TO_ONE_PORTION.test(text) ? [] : findCounts(text, PORTIONS)),
    ...[...foodAmountsIn(text), ...ofMany, ...ofFew].filter(isScaledFood),
  ]
  for (const amount of all) {
    const { start, end } = amount
    const [before, after] = [startOfSentence(text, start), restOfSentence(text, end)]
    const isRepeated =
      !DIVIDED.test(before) &&
      (EACH_BEFORE.test(before) ||
        FOR_FIXED_SERVINGS.test(before) ||
        EACH_AFTER.test(after) ||
        ON_PIECE.test(`${before} ${after}`))
    const isOverlapping = amounts.some((other) => other.start < end && start < other.end)
    const isShare = SHARE.test(text.slice(start))
    if (!isRepeated && !isOverlapping && !isShare) amounts.push(amount)
  }
  return amounts.sort((a, b) => a.start - b.start)
}

/**
 * Whether the number at `start` is an amount of food, unlike those in "bake at 200", "2 forks" and
 * "repeat step 2".
 */
function countsFood(text: string, start: number): boolean {
  const [number = ''] = NUMBERS_FIRST.exec(text.slice(start)) ?? []
  const after = text.slice(start + number.length).replace(FURTHER_PART, '')
  const before = text.slice(Math.max(0, start - MAX_CONTEXT_LENGTH), start)
  if (PAPER.test(after) || (SPOONS.test(after) && WITH.test(before))) return false
  if (number === '' || unitAt(after)) return true
  return !YEAR.test(number) && !NO_FOOD.test(after) && !BEFORE_SETTING.test(before)
}

function foodAmountsIn(text: string): AmountInText[] {
  return findAmounts(text, { text: '', amount: NONE }).filter(({ start, end }) => {
    const words = text.slice(start, end)
    const isFood = /[\p{L}"″”]/u.test(words) || /^\s*\(\d/.test(text.slice(end))
    const rest = restOfSentence(text, end)
    const isSize = BEFORE_SIZE.test(startOfSentence(text, start)) || OF_SIZE.test(rest)
    // "In a 500 ml jar" is about a vessel, but "in a 400 g tin of beans" is about food.
    const isVessel =
      BEFORE_VESSEL.test(text.slice(0, start)) &&
      isPackage(/\p{L}+$/u.exec(words)?.[0]) &&
      (/^\s*(?:[.,;)]|$)/.test(rest) || NO_FOOD.test(rest))
    const isPortion = SPOONED.test(words + rest) || OF_BALL.test(rest)
    return isFood && !isSize && !isVessel && !isPortion && !TOOLS.test(words)
  })
}

/**
 * Matches the numbers of counted ingredients: the "3" of "3 Eier", and the "an" of "an onion" if the recipe needs
 * exactly one.
 */
function countPattern(foods: readonly CountedFood[]): RegExp | null {
  const nounsOf = (some: readonly CountedFood[]) =>
    some.flatMap(({ names }) => names.map(escapePattern)).join('|')
  const [nouns, single] = [nounsOf(foods), nounsOf(foods.filter(({ count }) => count === 1))]
  const beforeOneOf = (names: string) =>
    String.raw`(?!\s+parts?\b)\s+(?:[\p{L}-]+\.?\s+)?(?:${names})(?:e?s|n)?(?![\p{L}\p{M}]|\s+(?:sheets?|trays?|pans?|tins?|cutters?)\b)`
  // "The eggs (3 large)"
  const behind = String.raw`(?<=(?:${nouns})(?:e?s)?\s\()${COUNT_OR_RANGE}(?=\s*[),]|\s+(?:large|medium|small|whole)\b)`
  const one = single && String.raw`|(?<![\p{L}\p{N}])an?(?=${beforeOneOf(single)})`
  return nouns ? new RegExp(`${NUMBERS}(?=${beforeOneOf(nouns)})|${behind}${one}`, 'giu') : null
}

function findCounts(text: string, pattern: RegExp | null): AmountInText[] {
  if (!pattern) return []
  return [...text.matchAll(pattern)].flatMap(({ 0: words, index: start }) => {
    const end = start + words.length
    const after = text.slice(end, end + MAX_CONTEXT_LENGTH)
    const ends = (countedRange(words) ?? words).match(COUNTS)
    const counts = ends?.map(spelledValue) ?? [1]
    const before = text.slice(Math.max(0, start - MAX_CONTEXT_LENGTH), start)
    if (unitAt(after) || isOtherNumber(Math.max(...counts), { before, after })) return []
    const scaled = (scale: number, locale: string) =>
      writeRange(counts.map((count) => kitchenNumber(count * scale, null, locale)))
    const number: AmountInText = { kind: 'amount', start, end, scaled }
    // "An onion ring" doesn't count onions.
    return withFood(number, { after, count: Math.max(...counts) }) ?? (ends ? number : [])
  })
}

function startOfSentence(text: string, end: number): string {
  const sentences = text.slice(0, end).split(/[.!?]\s/)
  return sentences.at(-1) ?? ''
}

function restOfSentence(text: string, start: number): string {
  return text.slice(start).split(/[.!?]\s/, 1)[0] ?? ''
}
