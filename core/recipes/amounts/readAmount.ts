import type { Amount, QuantityPart } from '../records/recordContents'
import { convertRecipeQuantity } from './convertRecipeQuantity'
import { isPackage, recipeLeadingCountWord, recipeUnitWord } from './countWords'
import { measureKind, recipeUnitIsHousehold, recipeUnitName } from './recipeUnits'
import { beginInDigits } from './spelledNumbers'
import { foreignSpoonAt } from './spoonWords'
import { GLYPHS, numbersInWords, stopPartsThousands, WRITTEN_NUMBER } from './writtenNumbers'

const NUMBER = `(?:${WRITTEN_NUMBER})`
const LEAD =
  /^(?:(about|approx(?:\.|imately)?|ca\.?|circa|etwa|environ|around|roughly|up to|at (?:least|most)|[~≈]|(?:an?\s+)?(?:generous|heaped|heaping|level|scant))(?:(?<=[~≈])\s*|\s+))?/i
const FIRST_NUMBER = new RegExp(`^\\s*(${NUMBER})`)
const TO_NUMBER = new RegExp(`^\\s*(?:-|–|—|to\\b|or\\b)\\s*(${NUMBER})`, 'i')
const TO = /^\s*(?:[-–—]|to\b)\s*/i
/** "1 cup plus 2 tbsp", "1 lb 5 oz" and "1 pound, 5 ounces". */
const PLUS_NUMBER = new RegExp(`^\\s*(,?\\s*(?:\\+|&|(?:plus|and)\\b)\\s*|,\\s)?(${NUMBER})`, 'i')
/** Only these are parts of one amount without a word between them. */
const WITH_SMALLER = new Set(['lb oz', 'kg g', 'l ml', 'cup tbsp', 'tbsp tsp'])
const TIMES = new RegExp(`^\\s*[x×]\\s*(?=[\\d${GLYPHS}])`, 'i')
const HYPHEN = /^\s*[-–]\s*(?=[\d.])/
const MOST_BEFORE_HYPHEN = 6
/** Its unit as recipes write it behind a number, with the stop of "oz." */
const UNIT = /^(?:\s*[-–])?\s*(fl(?:uid|\.)?\s*(?:oz|ounces?)|["″”]|\p{L}+)\.?(?![\p{L}\p{N}])/iu
/** The same measure again, in the other system: "/9oz", "/1 lb 2 oz", "/12 fl oz". */
const AGAIN = new RegExp(
  `^\\s*[/=|]\\s*(?:(?:generous|scant|about)\\s+)?${NUMBER}\\s*(?:(?:-|–|to)\\s*${NUMBER}\\s*)?-?\\s*(fl\\.?\\s*oz|\\p{L}+)\\.?(?:\\s*${NUMBER}\\s*(?:oz|ounces?)\\b)?`,
  'iu',
)
const IN_BRACKETS = new RegExp(
  `^\\s*(\\((?:about |approx\\.? |~ ?)?${NUMBER}\\s*-?\\s*(\\p{L}+)\\.?(?:\\s*${NUMBER}\\s*(?:oz|ounces?)\\.?)?\\))`,
  'iu',
)
/** "7 Up", "2% milk", "5 spice", "3-in-1 coffee" and "6 pack of beer" are names. */
const IS_NAME = /^(?:\s?(?:%|(?:up|spice)\b)|[\s-]in[\s-]\d|[\s-]pack\s+of\b)/i
/** As large as they are: more servings take more of them, and no larger ones. */
const HAS_SIZE =
  /^[^,(]*\b(?:crusts?|shells?|cases?|bases?|pies?|pizzas?|cakes?|tortillas?|wraps?|rounds?|skewers?|buns?|baguettes?|steaks?|chops?|thick|wide|long|cubes?|slices?|dice|pieces|chunks|strips|sticks|squares|tins?|pans?)\b/i
/** What may begin with one number or with two. */
const PERHAPS_SEVERAL = [
  // "1 500 g flour": 1500 g, or one bag of 500 g
  /^\d{1,3}\s(?!000)\d{3}\s?(?:gr?|grams?|ml)\b/i,
  // "4-6 oz salmon fillets": four of them, or one of about that weight
  /^[1-8]\s*[-–]\s*(?:\d|1[0-2])(?:\.\d+)?\s*-?\s*(?:oz|ounces?)\b[^,(]*\b(?:fill?ets|steaks|breasts|chops|patties|tails)\b/i,
  // "1-8 oz cream cheese": one of that size
  /^1\s*[-–]\s*(?:[89]|\d{2})(?:\.\d+)?\s*-?\s*(?:oz|ounces?)\b/i,
]
/** Yeast is sold by the ¼ oz, and "2 ¼ oz envelopes" may be two of them. */
const PERHAPS_YEAST =
  /^[1-4]\s(?:¼|1\/4)\s*-?\s*(?:oz|ounces?)\.?\s+(?:envelope|packet|package|pkg|sachet)/i
/** Cookbooks take 50 g for 2 oz. What differs more isn't the same amount in other units. */
const SAME = 1.15
const LARGEST = 100_000

export type AmountRead = { amount: Omit<Amount, 'volumeConvention'>; rest: string }

/**
 * The amount that a line begins with, and what it is of: "1-1/2 cups", "1 lb + 8 oz", "a dozen". Null if it
 * begins with none, or says nothing else.
 */
export function readAmount(line: string): AmountRead | null {
  const found = amountAt(line)
  return found && finished(found)
}

/** The amount that a text begins with, and the text behind it as it stands there. */
export function amountAt(line: string): AmountRead | null {
  const [leading = '', lead] = LEAD.exec(line) ?? []
  const written = line.slice(leading.length)
  const begin = partAt(withOne(beginInDigits(written)))
  if (!begin) return null
  const first = withoutSame(begin)
  const { part } = first
  if (measureKind(part.unit) === 'length' && HAS_SIZE.test(first.rest)) return null
  if (isSurface(first)) return null
  const packed = PERHAPS_YEAST.test(written) ? null : packageAt(first)
  if (packed) return packed
  if (mayBeSeveral(written)) return null
  const words = (amount: string) => (lead ? `${lead} ${amount}` : amount)

  const upper = numberAfter(TO_NUMBER, first.rest)
  const upperUnit = upper ? unitAt(upper.rest) : null
  // "2 cups or 500 ml" is no range.
  const isOther = part.unit !== null && upperUnit !== null && upperUnit.unit !== part.unit
  if (upper && upper.value > part.value && !isOther) {
    const unit = part.unit ? null : upperUnit
    const again = part.unit ? upperUnit : null
    // Either both have the unit, or the second has it for both.
    const rest = unit?.rest ?? (again?.unit === part.unit ? again?.rest : null) ?? upper.rest
    const unitText = part.unitText ?? unit?.written
    const amount = [`${part.numberText}–${upper.written}`, unitText].filter(Boolean).join(' ')
    const ends = {
      value: part.value,
      upperValue: upper.value,
      unit: part.unit ?? unit?.unit ?? null,
    }
    return { amount: { ...ends, text: words(amount) }, rest }
  }
  const farther = endInOtherUnit(first)
  if (farther) {
    const { upperValue, rest } = farther
    const { value, unit, numberText, unitText } = part
    const text = words(`${numberText}–${upperValue} ${unitText}`)
    return { amount: { value, upperValue, unit, text }, rest }
  }

  const parts = [part]
  let { rest } = first
  for (let more = PLUS_NUMBER.exec(rest); more && part.unit; more = PLUS_NUMBER.exec(rest)) {
    const [all, joint = '', number = ''] = more
    const next = partAt(rest.slice(all.length - number.length))
    // "2 cups 1/2-inch cubes"
    if (!next?.part.unit || measureKind(next.part.unit) === 'length') break
    // "60 g, ¼ cup sugar" says the same again.
    if (joint.trim() === ',' && !WITH_SMALLER.has(`${parts.at(-1)?.unit} ${next.part.unit}`)) break
    parts.push(next.part)
    rest = next.rest
  }
  if (parts.length > 1) {
    const all = parts.map((one) => one.text).join(' + ')
    const sum = { value: null, upperValue: null, unit: null, text: words(all) }
    return { amount: { ...sum, expression: { kind: 'sum', parts } }, rest }
  }
  const { value, unit, text: measure } = part
  return { amount: { value, upperValue: null, unit, text: words(measure) }, rest }
}

/** The upper end of "800 g–1 kg", in the unit of the lower one. */
function endInOtherUnit({ part, rest }: PartAt): { upperValue: number; rest: string } | null {
  const [to] = TO.exec(rest) ?? []
  const upper = to === undefined ? null : partAt(rest.slice(to.length))
  const end = upper && valueIn(part.unit, upper.part)
  // "1 cup – 250 ml" is the same twice.
  if (!upper || !end || end < SAME * part.value) return null
  return { upperValue: Number(end.toPrecision(4)), rest: upper.rest }
}

function valueIn(to: string | null, { value: amount, unit }: QuantityPart): number | null {
  if (!unit || !to) return null
  const result = convertRecipeQuantity({ amount, unit, to, volumeConvention: 'us' })
  return result.status === 'converted' ? result.amount : null
}

/** Whether a line begins with one number or with two, and nobody can tell. */
export function mayBeSeveral(line: string): boolean {
  return PERHAPS_YEAST.test(line) || PERHAPS_SEVERAL.some((perhaps) => perhaps.test(line))
}

/** "A pinch of salt" and "a 400 g tin" are one, "a few leaves" are none. */
function withOne(text: string): string {
  const [, rest = '', counted = ''] =
    /^an?\s+((?:(?:large|small|big|good)\s+)?(.*))$/is.exec(text) ?? []
  return unitAt(counted) || FIRST_NUMBER.test(rest) ? `1 ${rest}` : text
}

/** "9x13-inch sheet", but not "1 x 5 cm piece" */
function isSurface({ part, rest }: PartAt): boolean {
  const times = part.unit ? undefined : TIMES.exec(rest)?.[0]
  const side = times === undefined ? null : partAt(rest.slice(times.length))
  return measureKind(side?.part.unit) === 'length' && !/^\s*(?:piece|knob)/i.test(side?.rest ?? '')
}

/** "2 x 400 g tins tomatoes", "1 (14 oz) can beans", "2 cans (400 ml each) milk" and "400 g tin tomatoes". */
function packageAt(first: PartAt): AmountRead | null {
  const found = first.part.unit ? packageOfSize(first) : countedPackage(first)
  if (!found) return null
  const { count, size, packageName, rest } = found
  const text = `${count.text} × ${size.text} ${packageName}`.trim()
  // What is drained weighs less than its tin says.
  const edibleWeight = !/\bdrained\b/i.test(rest)
  const expression = { kind: 'package', count, size, packageName, edibleWeight } as const
  const unit = packageName ? recipeUnitWord(packageName.toLowerCase(), 1) : null
  return { amount: { value: count.value, upperValue: null, unit, text, expression }, rest }
}

type Package = { count: QuantityPart; size: QuantityPart; packageName: string; rest: string }

function countedPackage({ part: count, rest }: PartAt): Package | null {
  const times = TIMES.exec(rest)?.[0]
  const hyphen = HYPHEN.exec(rest)?.[0]
  const inner = rest.slice((times ?? hyphen)?.length).replace(/^\s*\(([^()]{1,20})\)/, ' $1')
  const size = partAt(inner)
  const counted = size?.part.unit ? countWordAfterSize(size.rest) : null
  if (!size?.part.unit || (!times && !counted)) return null
  if (hyphen && !(isSold(size.part) && isCountOf(count.value, size.part.value, counted?.word)))
    return null
  return {
    count,
    size: size.part,
    packageName: counted?.word ?? '',
    rest: counted?.rest ?? size.rest,
  }
}

/** "2-15 oz cans" and "1-8 oz package" count them. "A 14-15 oz can" is about as large. */
function isCountOf(count: number, size: number, word = ''): boolean {
  const isMany = recipeUnitWord(word, 1) !== word
  const isFew = Number.isInteger(count) && count <= MOST_BEFORE_HYPHEN && count < size
  return isPackage(word) && isFew && (isMany || count === 1 || size >= 4 * count)
}

function packageOfSize({ part, rest }: PartAt): Package | null {
  const { value, numberText: text, unitText = '' } = part
  if (isPackage(part.unit)) {
    const [whole = '', inside = '', each] = /^\s*\(([^()]{1,30}?)(\s+each)?\)/i.exec(rest) ?? []
    // "½ box (8 oz)" may be all of it or the half.
    if (inside && !each && !Number.isInteger(value)) return null
    // "2 cans 400 g beans" and "1 tin/400g beans" have it without brackets.
    const size = partAt(inside || rest.replace(/^\s*\//, ''))
    if (!size || !isSold(size.part)) return null
    if (inside && !/^\.?$/.test(withoutAgain(size.rest))) return null
    const count = { value, unit: null, text }
    const after = inside ? rest.slice(whole.length) : size.rest
    return { count, size: size.part, packageName: unitText, rest: after }
  }
  const counted = isSold(part) ? countWordAfterSize(rest) : null
  if (!counted || !isPackage(counted.word)) return null
  const one = { value: 1, unit: null, text: '1' }
  return { count: one, size: part, packageName: counted.word, rest: counted.rest }
}

/** "400g/14oz tins" and "400 g (14 oz) tins" say their size twice. */
function countWordAfterSize(text: string): ReturnType<typeof recipeLeadingCountWord> {
  return recipeLeadingCountWord(withoutAgain(text).replace(IN_BRACKETS, ''))
}

/** Packages say what they hold by weight or in litres, not in cups. */
function isSold({ unit }: QuantityPart): boolean {
  const kind = measureKind(unit)
  return kind === 'mass' || (kind === 'volume' && !recipeUnitIsHousehold(unit))
}

function finished({ amount, rest: after }: AmountRead): AmountRead | null {
  let rest = withOneInBrackets(withoutAgain(after))
  const [whole = '', brackets = '', unit] = IN_BRACKETS.exec(rest) ?? []
  const isMore = whole !== '' && isMeasure(unit)
  if (isMore) rest = rest.slice(whole.length)
  // "Of", also in French, Spanish and Italian.
  rest = rest.replace(/^[\s,]*(?:(?:of|d[ei])\s+|d[’'])?/i, '').trim()
  if (rest === '') return null
  if (!isMore || measureKind(unit) === measureKind(amount.unit)) return { amount, rest }
  // The weight of a cup is worth keeping, and behind the name it still follows the servings. That of
  // "4 (6 oz) fillets" doesn't.
  const isOfEach =
    amount.unit === null &&
    !amount.expression &&
    measureKind(unit) === 'mass' &&
    // Of "2 (about 3 lb) squashes" that is the weight of both.
    !/^\((?:about|approx|~)/i.test(brackets)
  const kept = isOfEach ? brackets.replace(/\)$/, ' each)') : brackets
  const [name = '', ...others] = rest.split(',')
  return { amount, rest: [`${name.trim()} ${kept}`, ...others].join(',') }
}

/** "12 ounces 340g squash" is no sum, and "1 cup – 240 ml" no range. */
function withoutSame({ part, rest }: PartAt): PartAt {
  const next = partAt(rest.replace(/^\s*[-–—,|]\s+/, ''))
  const again = next && valueIn(part.unit, next.part)
  const isSame = again && Math.abs(again - part.value) < (SAME - 1) * part.value
  return { part, rest: isSame ? next.rest : rest }
}

function withoutAgain(text: string): string {
  let rest = text
  for (let again = AGAIN.exec(rest); again && isMeasure(again[1]); again = AGAIN.exec(rest))
    rest = rest.slice(again[0].length)
  return rest
}

/** "(1 stick / 113 g)" says the same in several ways, of which the weight is enough. */
function withOneInBrackets(rest: string): string {
  const [whole = '', inside = ''] = /^\s*\(([^()]{1,60})\)/.exec(rest) ?? []
  const said = inside.split(/\s*;\s*|\s(?:\/|or)\s|,\s/).map(partAt)
  const isAllMeasured = said.every((one) => one?.part.unit && one.rest.trim() === '')
  const weight = said.find((one) => measureKind(one?.part.unit) === 'mass')
  if (said.length < 2 || !isAllMeasured || !weight) return rest
  return ` (${weight.part.text})${rest.slice(whole.length)}`
}

type PartAt = { part: QuantityPart & { numberText: string }; rest: string }

function partAt(text: string): PartAt | null {
  const number = numberAfter(FIRST_NUMBER, text)
  if (!number || IS_NAME.test(number.rest)) return null
  const { value, written, rest } = number
  const unit = unitAt(rest)
  // "7-Up" and "1e999" have no amounts.
  if (!unit && /^-?\p{L}/u.test(rest) && !TIMES.test(rest)) return null
  if (!unit) return { part: { value, unit: null, text: written, numberText: written }, rest }
  const unitText = unit.written
  const part = {
    value: stopPartsThousands(written, unit.unit) ? value * 1000 : value,
    unit: unit.unit,
    text: `${written} ${unitText}`,
    numberText: written,
    unitText,
  }
  return { part, rest: unit.rest }
}

function numberAfter(pattern: RegExp, text: string) {
  const [whole = '', written = ''] = pattern.exec(text) ?? []
  const rest = text.slice(whole.length)
  const [value = 0] = numbersInWords(written)
  // "00 flour" and what is no amount at all.
  return value > 0 && value <= LARGEST && !/^\d/.test(rest) ? { value, written, rest } : null
}

/** American cooks tell their spoons apart by the size of the letter. */
const LETTER_SPOONS: ReadonlyMap<string, string> = new Map([
  ['T', 'tbsp'],
  ['t', 'tsp'],
])

/** Units of weight, volume and length, and words such as "cloves". */
export function unitAt(text: string): { unit: string; written: string; rest: string } | null {
  const spoon = foreignSpoonAt(text)
  if (spoon) {
    const { written, length } = spoon
    return { unit: written, written, rest: text.slice(length) }
  }
  // Portuguese coffee and dessert spoons, and no cups.
  if (/^\s*c\.?\s*(?:de\s)?(?:café|sobremesa)\s/iu.test(text)) return null
  const [whole = '', letters = ''] = UNIT.exec(text) ?? []
  const word = LETTER_SPOONS.get(letters) ?? letters
  if (isMeasure(word)) {
    return { unit: recipeUnitName(word), written: word, rest: text.slice(whole.length) }
  }
  const counted = recipeLeadingCountWord(text)
  if (!counted) return null
  const unit = recipeUnitWord(counted.word.toLowerCase(), 1)
  const rest = text.slice(text.indexOf(counted.word) + counted.word.length).replace(/^\./, '')
  return { unit, written: counted.word, rest }
}

function isMeasure(word: string | undefined): boolean {
  const kind = measureKind(word)
  return kind !== undefined && kind !== 'temperature'
}
