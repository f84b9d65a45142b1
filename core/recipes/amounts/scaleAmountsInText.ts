import type { Amount } from '../records/recordContents'
import { isPackage, mentionsPackage, pluralizeIngredient, pluralizeUnit } from './countedUnits'
import { displayRecipeAmount } from './displayRecipeAmount'
import { onlyDescribes } from './findNameAtEnd'
import { formatRecipeAmount } from './formatRecipeAmount'
import { OUNCES_IN_POUND } from './kitchenNumbers'
import { partAt } from './partAt'
import { amountAt, hasUnclearNumber, IS_RATE } from './readAmount'
import { MASS_GRAMS, measureKind, recipeUnitIsHousehold, recipeUnitName } from './recipeUnits'
import { AND_PART, SPELLED_COUNTS, SPELLED_PART, spelledValues } from './spelledNumbers'
import { isDegree } from './stepMeasures'
import { TIME_UNIT } from './stepTimes'
import { unitAt } from './unitAt'
import {
  countedRange,
  europeanNotationFactor,
  holdsNumeral,
  isRatio,
  numbersInWords,
  TO_SIGNS,
  TO_WORDS,
  WRITTEN_NUMBER,
} from './writtenNumbers'

export const NOT_SCALED = 'not scaled'

type Ingredient = {
  /** The ingredient's name. */
  text: string
  amount: Amount
}

export type AmountInText = {
  kind: 'amount'
  start: number
  end: number
  scaled: (scale: number, locale: string) => string
  /** Set for packages and pieces whose size can be converted to other units. */
  packed?: Amount
  /** Set if the number of packages is unknown. The text then only gets the note "not scaled". */
  isFixed?: true
}

type NumberMeaning =
  | AmountInText
  /** The size of each item. */
  | { kind: 'size' }
  /** A number that doesn't depend on the servings: "2% milk", "soaked for 20 minutes". */
  | { kind: 'other' }
  | { kind: 'unclear' }

const NUMBER = `(?:${WRITTEN_NUMBER})`
/** A spelled number before one of these units is an amount, anywhere in the text. */
const MEASURED = String.raw`(?:(?:heaped|heaping|level|scant|generous)\s+)?(?:tablespoon|teaspoon|tbsp|tsp|cup|pint|quart|lit(?:re|er)|pound|ounce|kilo|tin|can|jar|packet|package|pack|bottle|carton|stick|[et]l|(?:ess|tee)?löffel|cuill[eè]re)s?\b`
const SPELLED = [
  // "Two and a half cups", "three-fourths cup", "half a cup"
  String.raw`(?<![\p{L}\p{N}-])(?:(?:\d+|${SPELLED_COUNTS})${AND_PART}|${SPELLED_PART}(?:\s+(?:of\s+)?an?)?)(?=\s+${MEASURED})`,
  // "Two cups", "two to three cups"
  String.raw`(?<![\p{L}\p{N}-])(?:a\s+couple\s+of|(?:(?:${SPELLED_COUNTS})\s+(?:to|or)\s+)?(?:${SPELLED_COUNTS}))(?=\s+${MEASURED})`,
  // "Juice of half a lemon", "(about half a squash)", "(half a box)"
  String.raw`(?<=\b(?:juice|zest|rind|peel)\s+(?:of|from)\s+|\b(?:about|roughly)\s+)(?:${SPELLED_PART}|an?)(?=\s)`,
  String.raw`(?<=\()half(?=\s+(?:of\s+)?an?\s)`,
  // "Eggs plus one yolk", "onions (two large)", "one sliced and one diced"
  String.raw`(?<=\b(?:of|from|plus|and|or)\s+)(?:one|two|three|four)(?=\s)|(?<=\()(?:two|three|four)(?=\s)`,
  String.raw`(?<=^|,\s)(?:one|two|three|four)(?=\s+(?:\p{L}+ly\s+)?\p{L}{2,}ed\b)`,
  // "A tablespoon of oil", "a 400 g tin"
  String.raw`(?<![\p{L}\p{N}-])an?(?=\s+${MEASURED}\s+(?:of|for|more|extra)\b)`,
  String.raw`(?<![\p{L}\p{N}-])(?:half\s+an?|an?|${SPELLED_COUNTS})(?=\s+\d)`,
].join('|')
const SPACED_THOUSANDS = String.raw`[1-9]\d{0,2}\s\d{3}(?=\s?(?:g|ml)\b)`
const NUMBERS = new RegExp(
  String.raw`${SPELLED}|(?<![\p{Script=Latin}\p{Nd}#.,'’]|(?<!\s)-|\d[:/])(${SPACED_THOUSANDS}|${NUMBER})(?:-?\s*(?:${TO_SIGNS}|(?:${TO_WORDS})\s|(?<=\bbetween\s+\S+\s)and\s)\s*(${NUMBER}))?`,
  'giu',
)
/** Before a number that isn't an amount: "step 2", "type 00", "gas mark 4", "a minute or two more", "$0.24" */
export const BEFORE_OTHER_NUMBER =
  /(?:(?<![^\s(])\p{Sc}|(?<!\p{L})(?:notes?|steps?|tips?|typ[eo]?|no\.?|nr\.?|number|grade|sizes?|recipe|page|größe|gas|mark|stufe|(?:second|minute|hour|day)s?\s+or))\s*$/iu
const TIME = `(?:${TIME_UNIT}|(?:(?:day|week|month|year|time|jour)s?|tagen?))`
/** "6 pack of beer", but not "1 pack of beef" */
const PACK_OF_SO_MANY = /^[\s-]pack\b/i
/** After a number that isn't an amount: "2%", "3-in-1", "350 degrees", "20 minutes" */
const AFTER_OTHER_NUMBER = new RegExp(
  String.raw`^(?:\s?(?:%|per\s?cent\b|prozent\b)|[/:]\d|\s?(?:up|spice|count|ct)\b|[\s-]in[\s-]\d|(?:st|nd|rd|th)\b|[\s-]*(?:[°º℃℉]|degrees?\b|${TIME}(?!\p{L})))`,
  'iu',
)
const OF_EACH =
  /^(?:[^\p{N},;()]*\bat a time\b|[^,;()]*(?:\([^()]*\)|\))?[^,;()]*\b(?:each|apiece|chacune?|(?<!\bas\s)per\s+\p{L}+)\s*(?=[.,;()]|$))/iu
const BEFORE_SIZE = /(?:(?<!\p{L})(?:à|je|@)|(?<!\p{L})[x×])\s*$/iu
/** Foods that are bought by length: for "1 inch ginger" and "cinnamon - 1 inch", more servings need a longer piece. */
const BOUGHT_BY_LENGTH = String.raw`\b(?:ginger|galangal|turmeric|cinnamon|lemongrass)\b`
const FOOD_AFTER_LENGTH = new RegExp(
  String.raw`^\s*(?:(?:piece|knob|stick|stalk)s?\s+)?(?:of\s+)?(?:fresh\s+)?${BOUGHT_BY_LENGTH}`,
  'i',
)
const FOOD_BEFORE_LENGTH = new RegExp(String.raw`${BOUGHT_BY_LENGTH}\s*[-–:]?\s*$`, 'i')
/** Precedes a measure that stands alone in brackets or after a comma. */
const ALONE_BEFORE = /(?:^|[(,])\s*(?:(?:about|approx\S*|~)\s*)?$/i
const SERVED_WHOLE = /\b(?:fill?ets|steaks|chops|breasts)\b/i
const MIN_PIECE_GRAMS = 100
const MAX_PIECE_GRAMS = 300
/** "Cut into 8 wedges", "in 8 Scheiben schneiden", "couper en 8 tranches" */
const isCutInto = (before: string, after: string) =>
  /\b(?:into|cut\s+in)\s*$/i.test(before) ||
  (/\b(?:in|en)\s*$/i.test(before) && /^\s+(?:scheiben|tranches)\b/i.test(after))
/** Before another food that can be used instead: "1 packet yeast or 20 g fresh yeast", but not "(15 oz or 425 g)" */
const INSTEAD = /(?<!\p{L}|\d\s?\p{L}{1,10}\.?\s)o(?:r|der|u)?\s*$/iu
/** "6 eggs (or 5 extra large)", "1 großer Apfel (oder 2 kleine)" */
const OR_IN_BRACKETS = /\(o(?:r|der|u)\s+$/i
/** In "500 g Dinkelmehl 630", the number is the type of flour. Nobody counts so many pieces. */
const MIN_TYPE = 100
/** Before a number that is an amount: "(about 8)", "juice of 2 lemons", "or 3 egg whites" */
const BEFORE_AMOUNT =
  /(?:[(,;+&~≈/=]|\s[-–—]|\d\s*(?:lbs?|pounds?|kg|cups?)\.?|\b(?:about|approx(?:imately)?\.?|around|roughly|from|of|or|plus|and|with|in|to|less|minus|get|gives?|makes?|yields?))\s*$/i
/** The counted food, up to punctuation or a word such as "for" or "with": "½ a lemon", "2 of the eggs" */
const COUNTED =
  /^\s+(?:an?\s+)?((?:[^\s.,;()]+\s+){0,4}?[^\s.,;()]+)(?=\s*(?:[.,;()+&]|$)|\s(?:for|to|at|in|into|from|with|and|or|plus|over|on)\s)/i
const TIMES_NUMBER = new RegExp(`^\\s*[x×]\\s*${NUMBER}`)
/** "2 red onions, 1 sliced, 1 finely chopped", "4 tbsp butter (2 for the pan)" */
const DONE_TO = /^\s+(?:\p{L}+ly\s+)?(?:\p{L}{2,}ed|cut|left|for|to|in)\b(?!\s+\p{L}+s?\s*$)/iu
const ONLY_SIZED = /^(?:large|medium|small|lge?|med|sm|whole|more)(?:\s+ones?)?$/i
/** "Potatoes (2 large russets)", but not "about a large piece of paper" */
const SIZED = /^\s(?:large|medium|small)\b/i

/** "Thirty prunes", "a kohlrabi", "zwei Eier", "le jus d'un citron", "mezza cipolla" */
const WORD_COUNT =
  /(?:^an?|(?<!\p{L})(?:twenty|thirty|forty|fifty|ein(?:e[mnrs]?)?|halbe[mnrs]?|zwei|drei|vier|une?|demie?|deux|trois|quatre|una?|medi[oa]|dos|tres|cuatro|mezz[oa]|due|quattro|uma?|mei[oa]|dois|duas|três|een|halve|twee|drie|två|tre|fyra))\s+(?!(?:\p{L}+\s+)?(?:little|few|bit|lot|day|pinch|dash|splash|sprinkle|handful|amount|drizzle|glug|grind|squeeze|peu|po(?:co|uco)?|chorrito|wenig|bisschen|paar)\b)\p{L}|(?!\d)\p{Nd}/iu

/** For twice the servings, "flour (280 g)" becomes "flour (560 g)". */
export function scaleAmountsInText(
  text: string,
  { scale, locale }: { scale: number; locale: string },
  ingredient: Ingredient,
): string {
  if (scale === 1) return text
  let scaled = ''
  let end = 0
  for (const amount of findAmounts(text, ingredient)) {
    scaled += text.slice(end, amount.start) + amount.scaled(scale, locale)
    end = amount.end
  }
  return scaled + text.slice(end)
}

/** In order and without overlaps. */
export function findAmounts(text: string, ingredient: Ingredient): AmountInText[] {
  return classifyNumbers(text, ingredient).filter((number) => number.kind === 'amount')
}

export function hasUnscalableAmount(text: string, ingredient: Ingredient): boolean {
  const hasNoAmount = !hasAmount(ingredient.amount)
  return (
    (hasNoAmount && WORD_COUNT.test(text)) ||
    classifyNumbers(text, ingredient).some(
      (number) =>
        number.kind === 'unclear' ||
        // "9-inch pie crust" means one crust, but has no number that could be scaled.
        (number.kind === 'size' && hasNoAmount) ||
        (number.kind === 'amount' && number.isFixed),
    )
  )
}

function hasAmount({ value, expression }: Amount): boolean {
  return value !== null || expression !== undefined
}

function classifyNumbers(text: string, ingredient: Ingredient): NumberMeaning[] {
  const all: NumberMeaning[] = []
  let end = 0
  for (const match of text.matchAll(NUMBERS)) {
    if (match.index < end) continue
    const last = all.at(-1)
    // The 3½ of "2 x 100-120 g/3½-4 oz steaks" is a size too.
    const isSameSize =
      last?.kind === 'size' && /\d\s?(?:k?g|ml)\/$/.test(text.slice(0, match.index))
    const number = isSameSize ? last : classifyNumber(text, match, ingredient)
    if (number.kind === 'amount') end = number.end
    all.push(number)
  }
  return all
}

type Written = { before: string; words: string; after: string; start: number }

/** Text further away from a number doesn't matter, and searching it would be slow. */
const MAX_CONTEXT_LENGTH = 100

function classifyNumber(
  text: string,
  match: RegExpExecArray,
  ingredient: Ingredient,
): NumberMeaning {
  const [words, lower = '', upper = ''] = match
  const { index: start } = match
  const end = start + words.length
  const before = text.slice(Math.max(0, start - MAX_CONTEXT_LENGTH), start)
  const after = text.slice(end, end + MAX_CONTEXT_LENGTH)
  const plain = lower.replace(/^(\d+)\s(?=\d{3}$)/, '$1')
  // "1 500 g flour" may be one bag of 500 g, but "duck (1 500 g)" is clear.
  if (start === 0 && !hasAmount(ingredient.amount) && hasUnclearNumber(text))
    return { kind: 'unclear' }
  const [value = 0, upperValue = null] = plain
    ? [plain, upper].map((number) => numbersInWords(number)[0])
    : spelledValues(words)
  const isOther = isOtherNumber(value, { before, after })
  if (value === 0 || isOther || isRatio(lower) || IS_RATE.test(after)) return { kind: 'other' }
  const isSize = OF_EACH.test(after) || (value > 1 && PACK_OF_SO_MANY.test(after))
  if (isSize || BEFORE_SIZE.test(before)) return { kind: 'size' }
  const ends = { value, upperValue }
  const written = { before, words, after, start }
  const packed = readPackage(written)
  // "Pastry for a 9-inch pie"
  if (!packed && !plain && /^\s\d/.test(after) && !BEFORE_AMOUNT.test(before))
    return { kind: 'other' }
  return (
    packed ?? classifyMeasure(ends, written, ingredient) ?? classifyCount(ends, written, ingredient)
  )
}

/** Whether the number is a time, a temperature or a name: "20 minutes", "180 C", "step 2", "five spice" */
export function isOtherNumber(value: number, around: { before: string; after: string }): boolean {
  return (
    isDegree(value, around) ||
    BEFORE_OTHER_NUMBER.test(around.before) ||
    AFTER_OTHER_NUMBER.test(around.after)
  )
}

/**
 * Reads packages and pieces with a size: "plus a 400 g tin", "(one 2-inch piece)". More servings need more of them,
 * not larger ones.
 */
function readPackage({ before, words, after, start }: Written): AmountInText | null {
  // The added full stop is necessary because a package is only recognized if text follows.
  const text = `${words}${after} .`
  const isNamed = (mentionsPackage(text) || /\bpieces?\b/i.test(text)) && !isCutInto(before, after)
  const read = isNamed ? amountAt(text) : null
  const { expression, unit = null } = read?.amount ?? {}
  if (!read || expression?.kind !== 'package' || !unit) return null
  // Excludes "a 20 cm tin".
  const isLong = measureKind(expression.size.unit) === 'length'
  if (isLong ? unit !== 'piece' : !isPackage(unit)) return null
  // "From 400 g tins" doesn't say how many, "drain the 400 g tin" means one.
  const isOnlySize = expression.size.numberText === words && measureKind(unitAt(after)?.unit)
  if (isOnlySize && !/\bthe\s+$/i.test(before)) return null
  const amountText = text
    .slice(0, text.length - read.rest.length)
    .trimEnd()
    .replace(/\.$/, '')
  const end = start + amountText.length
  const source = { ...read.amount, volumeConvention: null }
  const scaled = (scale: number, locale: string) => write(source, scale, locale)
  return { kind: 'amount', start, end, packed: source, scaled }
}

type Ends = Pick<Amount, 'value' | 'upperValue'>

function classifyMeasure(
  ends: Ends,
  written: Written,
  ingredient: Ingredient,
): NumberMeaning | null {
  const { before, words, after, start } = written
  const unit = unitAfter(after)
  if (!unit) return null
  const kind = measureKind(unit.unit)
  const isCut = kind === undefined && isCutInto(before, after)
  const isLength =
    kind === 'length' &&
    !FOOD_BEFORE_LENGTH.test(before) &&
    !(FOOD_AFTER_LENGTH.test(unit.rest) && !/\d\s*$/.test(before))
  if (isCut || isLength || after.startsWith('-')) return { kind: 'size' }
  // "Rice – 4 cups (250 ml cup)"
  if (kind && /^\s*cups?\b/i.test(unit.rest)) return { kind: 'size' }
  // "From 400 g tins" doesn't say how many tins, so the text stays and gets the note "not scaled".
  const [packageName = ''] = /^\s*\p{L}+/u.exec(unit.rest) ?? []
  const measure = words + after.slice(0, after.length - unit.rest.length)
  if (kind && isPackage(packageName.trim())) {
    const amountText = measure + packageName
    const scaled = () => `${amountText} (${NOT_SCALED})`
    return { kind: 'amount', isFixed: true, start, end: start + amountText.length, scaled }
  }

  const isAlone = ALONE_BEFORE.test(before) && /^\s*(?:[,;)]|$)/.test(unit.rest)
  const isTotal = kind === undefined || /^\s*(?:in\s+)?total\b/i.test(unit.rest)
  const { value, upperValue } = ends
  const measured = { value: (value ?? 0) + unit.ounces / OUNCES_IN_POUND, upperValue }
  const ofEach = isTotal
    ? null
    : classifySize({ ...measured, unit: unit.unit }, ingredient, { before, isAlone })
  if (ofEach) return ofEach

  const amountText = /^\s*(?:\p{Lu}|$)/u.test(unit.rest) ? measure.replace(/\.$/, '') : measure
  const isOfOne =
    isCountOf(ingredient) && ingredient.amount.value === 1 && kind === 'mass' && isAlone
  const scaled = (scale: number, locale: string) => {
    // "1 chicken (4 lb)"
    if (isOfOne && scale > 1) return `${amountText} each`
    const times = scale * europeanNotationFactor(words, unit.unit)
    const scaledText = writeScaled({ ...measured, unit: unit.written }, times, locale)
    // Keeps "400g" without a space.
    return /^[^\s-]/.test(after) ? scaledText.replace(/(?<=^[\d.,]+) /, '') : scaledText
  }
  return { kind: 'amount', start, end: start + amountText.length, scaled }
}

function unitAfter(after: string) {
  // "¾ of a cup"
  const unit = unitAt(after.replace(/^\s+of\s+an?(?=\s)/i, ''))
  const more = unit?.unit === 'lb' ? partAt(unit.rest) : null
  // "1 lb 5 oz" is one amount.
  if (unit && more?.part.unit === 'oz') return { ...unit, rest: more.rest, ounces: more.part.value }
  return unit && { ...unit, ounces: 0 }
}

/**
 * Checks whether a measure is the size of each item, as in "2 lb chickens" or "milk (14 oz)". The number of chickens or
 * cans isn't in the text, but in the ingredient's amount. Returns null if the measure is the total.
 */
function classifySize(
  { value, unit }: Pick<Amount, 'value' | 'unit'>,
  ingredient: Ingredient,
  { before, isAlone }: { before: string; isAlone: boolean },
): NumberMeaning | null {
  const { amount } = ingredient
  const isCount = isCountOf(ingredient)
  const isPacked = isPackage(amount.unit) && !amount.expression
  const isInPackage = isCount && isPackage(/(\p{L}+)\s*\($/u.exec(before)?.[1])
  if ((isPacked || isInPackage) && !recipeUnitIsHousehold(unit) && !INSTEAD.test(before)) {
    // "½ box (8 oz)" is unclear: 8 oz could be the whole box or the half. In "¼ box (8 oz)", it is
    // the whole box.
    const count = amount.value ?? 1
    const isPerhapsOfAll = isAlone && !Number.isInteger(count) && count >= 0.5
    return { kind: isPerhapsOfAll ? 'unclear' : 'size' }
  }
  if (!isCount) return null
  if (!isAlone)
    return !BEFORE_AMOUNT.test(before) || /^\(\D*$/.test(before) ? { kind: 'size' } : null
  const grams = MASS_GRAMS.get(recipeUnitName(unit ?? ''))
  return grams ? classifyWeight((value ?? 0) * grams, ingredient) : null
}

/** True for "2 onions", but not for "2 cups". */
function isCountOf({ amount }: Ingredient): boolean {
  return amount.value !== null && amount.unit === null && !amount.expression
}

/**
 * In "4 fillets (6 oz)" each weighs 6 oz, in "4 fillets (2 lb)" all together weigh 2 lb. "2 steaks (8 oz)" is
 * unclear.
 */
function classifyWeight(grams: number, { text, amount }: Ingredient): NumberMeaning | null {
  const count = amount.value ?? 1
  if (count === 1 || grams > MAX_PIECE_GRAMS || !SERVED_WHOLE.test(text)) return null
  return { kind: grams < MIN_PIECE_GRAMS * count ? 'size' : 'unclear' }
}

function classifyCount(ends: Ends, written: Written, { amount }: Ingredient): NumberMeaning {
  const { before, words, after, start } = written
  const scaled = (scale: number, locale: string) =>
    writeScaled({ ...ends, unit: null }, scale, locale)
  const number = { kind: 'amount', start, end: start + words.length, scaled } as const
  const [times] = TIMES_NUMBER.exec(after) ?? []
  const sizeKind = times && measureKind(unitAt(after.slice(times.length))?.unit)
  // "8x8 inch sheet" is a size, "yoghurt 4x125g" an amount.
  if (sizeKind) return sizeKind === 'length' ? { kind: 'size' } : number
  if (isCutInto(before, after) || /^-\p{Script=Latin}/u.test(after)) return { kind: 'other' }
  // "2pots yogurt" may be an amount.
  if (/^\p{Script=Latin}/u.test(after))
    return { kind: start === 0 && !hasAmount(amount) ? 'unclear' : 'other' }
  // "(2/3)", "10/12 leaves"
  if (countedRange(words) || hasUnclearNumber(words + after)) return { kind: 'unclear' }
  if (times) return number
  // "San Marzano 28 tomatoes", but not "juice of 2 lemons"
  if (start > 0 && amount.value !== null && !BEFORE_AMOUNT.test(before))
    return { kind: (ends.value ?? 0) >= MIN_TYPE ? 'other' : 'unclear' }
  if (/^\s*(?:[,;()]|$)/.test(after)) return number
  const [, food = ''] = COUNTED.exec(after) ?? []
  if (ONLY_SIZED.test(food)) return number
  const counted = withFood(number, { after, count: ends.upperValue ?? ends.value ?? 1 })
  const isSized = holdsNumeral(words) && SIZED.test(after)
  if (!counted && (isSized || DONE_TO.test(after) || OR_IN_BRACKETS.test(before))) return number
  // "One ¼ ounce envelope"
  return counted && !holdsNumeral(food) ? counted : { kind: 'unclear' }
}

/** Includes the counted food, so that "1 onion" becomes "2 onions". Returns null if the counted food is unknown. */
export function withFood(
  number: AmountInText,
  { after, count }: { after: string; count: number },
): AmountInText | null {
  const [counted = '', food = ''] = COUNTED.exec(after) ?? []
  const named = namedCount(food)
  return (
    named && {
      ...number,
      end: number.end + counted.length,
      scaled: (scale, locale) => `${number.scaled(scale, locale)} ${named(count * scale)}`,
    }
  )
}

/**
 * Returns a function that writes a counted food for any number of items: "tomato chopped", "tomatoes chopped". Null if
 * the food is unknown.
 */
function namedCount(words: string): ((count: number) => string) | null {
  const nameFor = (name: string, count: number) =>
    pluralizeIngredient(pluralizeUnit(name, count), count)
  for (let end = words.length; end > 0; end = words.lastIndexOf(' ', end - 1)) {
    const name = words.slice(0, end)
    if (nameFor(name, 1) === nameFor(name, 2)) continue
    // "1 of the eggs", "10 grinds of pepper"
    if (/\bof\s/i.test(name)) return () => words
    const rest = words.slice(end)
    // "An onion ring" isn't an onion.
    if (!rest.startsWith(' of ') && !onlyDescribes(rest)) return null
    return (count) => nameFor(name, count) + rest
  }
  return null
}

function writeScaled(words: Ends & Pick<Amount, 'unit'>, scale: number, locale: string): string {
  return write({ ...words, text: '', volumeConvention: null }, scale, locale)
}

function write(source: Amount, scale: number, locale: string): string {
  const { amount } = displayRecipeAmount(source, scale, 'original')
  return formatRecipeAmount(amount, locale, { source, kitchen: true })
}
