import { type AmountRead, amountFrom } from './amountFrom'
import { isPackage, pluralizeIngredient } from './countedUnits'
import { nameBefore } from './findNameAtEnd'
import { canBePackageSize, packageAt } from './packageAt'
import { type PartAt, partAt, TIMES } from './partAt'
import { measureKind } from './recipeUnits'
import {
  findAdditionalMeasures,
  type MeasureInText,
  readMeasuresAfterAmount,
  skipRepeatedMeasures,
} from './repeatedMeasures'
import { replaceLeadingNumber } from './spelledNumbers'
import { splitLeadingWord } from './splitLeadingWord'
import { isMeasure, unitAt } from './unitAt'
import { countedRange } from './writtenNumbers'

/** Matches "per person" after "150 g": such an amount doesn't depend on the servings. */
export const IS_RATE =
  /^[^,;()]*\b(?:per|pro|par|por|je|for\s+each)\s+(?:person(?:a|ne)?|persoon|pessoa|head|guest|serving|portion|lb|pound|kg|kilo|cup|quart|gallon|lit(?:re|er))\b/i
/** Matches "pie crusts" after "9-inch": more servings need more crusts, not larger ones. */
const HAS_SIZE =
  /^[^,(]*\b(?:crusts?|shells?|cases?|bases?|pies?|pizzas?|cakes?|tortillas?|wraps?|rounds?|skewers?|buns?|baguettes?|steaks?|chops?|thick|wide|long|cubes?|slices?|dice|pieces|chunks|strips|sticks|squares|tins?|pans?)\b/i
/** Lines that may begin with one number or with two. */
const UNCLEAR_NUMBERS = [
  // "1 500 g flour": 1500 g, or one bag of 500 g
  /^\d{1,3}\s(?!000)\d{3}\s?(?:gr?|grams?|ml)\b/i,
  // "4-6 oz salmon fillets": four fillets of 6 oz, or one of 4 to 6 oz
  /^[1-8]\s*[-–]\s*(?:\d|1[0-2])(?:\.\d+)?\s*-?\s*(?:oz|ounces?)\b[^,(]*\b(?:fill?ets|steaks|breasts|chops|patties|tails)\b/i,
  // "12-15 oz cans": twelve cans of 15 oz, or some cans of 12 to 15 oz
  /^\d+\s*[-–]\s*\d+\s*-?\s*(?:oz|ounces?|g)\s+(?:cans|tins|jars|packages|packets|bags)\b/i,
  // "20/30 curry leaves": 20 to 30 leaves, or something else
  /^(?:1\d\/[2-9]|2\d\/[3-9]|3\d\/[4-9]|4\d\/[5-9])\d\s+\p{L}/u,
  // "8 pack buns", "6 pack of beer": one pack of 8, or 8 packs
  /^(?:(?!1\s)\d+[\s-]pack\s+of|(?:[4-9]|\d\d)[\s-]pack)\b/i,
  // "1-8 oz cream cheese": one package of 8 oz, or 1 to 8 oz
  /^[1-3]\s*[-–]\s*(?:[89]|\d{2})(?:\.\d+)?\s*-?\s*(?:oz|ounces?)\b/i,
]
/** Yeast is sold in envelopes of ¼ oz, so "2 ¼ oz envelopes" may be two of them or envelopes of 2¼ oz. */
const PERHAPS_YEAST =
  /^[1-4]\s(?:¼|1\/4)\s*-?\s*(?:oz|ounces?)\.?\s+(?:envelope|packet|package|pkg|sachet)/i

/**
 * Splits a line such as "1-1/2 cups flour" or "a dozen eggs" into the amount and the name of the ingredient. Null if
 * there is no clear amount, or no name after it.
 */
export function readAmount(line: string): AmountRead | null {
  const found = amountAt(line)
  return found && splitNameFromMeasures(found)
}

/** Reads the amount at the start of a text. Returns the text after it unchanged. */
export function amountAt(line: string): AmountRead | null {
  const { word, rest: written } = splitLeadingWord(line)
  const begin = partAt(withRange(replaceArticle(replaceLeadingNumber(written))))
  if (!begin) return null
  const first = skipRepeatedMeasures(begin)
  const { part } = first
  if (measureKind(part.unit) === 'length' && HAS_SIZE.test(first.rest)) return null
  if (isSurface(first) || IS_RATE.test(first.rest)) return null
  const packed = PERHAPS_YEAST.test(written) ? null : packageAt(first)
  if (packed) return packed
  if (hasUnclearNumber(written)) return null
  const { amount, rest } = amountFrom(first)
  // "2 x 150-200 g steaks" has no certain size.
  const after = rest.replace(TIMES, ' ')
  return { amount: word ? { ...amount, text: `${word} ${amount.text}` } : amount, rest: after }
}

export function hasUnclearNumber(line: string): boolean {
  // "2/3 onions" can mean two or three onions, or less than one. "2/3 onion" is clear.
  const [part, counted] =
    /^(?:2\/3|[357]\/[48])(?:\s+([^\s),;].{0,60})|\s*(?:[),;]|$))/.exec(line) ?? []
  const isPlural =
    part !== undefined &&
    (!counted || (!isMeasure(unitAt(counted)?.unit) && pluralizeIngredient(counted, 1) !== counted))
  return (
    isPlural || PERHAPS_YEAST.test(line) || UNCLEAR_NUMBERS.some((unclear) => unclear.test(line))
  )
}

/**
 * Replaces "a" with "1" in "a pinch of salt", "a 400 g tin", "an onion" and "eine Zwiebel", but not in "a few leaves" or
 * "a little lemon".
 */
function replaceArticle(text: string): string {
  const [, rest = '', counted = ''] =
    /^(?:an?|ein(?:e[nr]?)?|une?)\s+(?!little\b)((?:(?:large|small|big|good)\s+)?(.*))$/is.exec(
      text,
    ) ?? []
  return unitAt(counted) || partAt(rest) || pluralizeIngredient(rest, 2) !== rest
    ? `1 ${rest}`
    : text
}

/** Reads "10/12 curry leaves" and "4/5 chillies" as ranges, but not "5/6 cup". */
function withRange(text: string): string {
  const [written = ''] = /^\d+\/\d+(?=\s)/.exec(text) ?? []
  const range = countedRange(written)
  const rest = text.slice(written.length)
  const unit = unitAt(rest)?.unit
  return range && !isMeasure(unit) && !isPackage(unit) ? range + rest : text
}

/** True for "9x13-inch sheet", but not for "1 x 5 cm piece". */
function isSurface({ part, rest }: PartAt): boolean {
  const times = part.unit ? undefined : TIMES.exec(rest)?.[0]
  const side = times === undefined ? null : partAt(rest.slice(times.length))
  return measureKind(side?.part.unit) === 'length' && !/^\s*(?:piece|knob)/i.test(side?.rest ?? '')
}

function splitNameFromMeasures({ amount, rest: after }: AmountRead): AmountRead | null {
  const { measures, rest } = readMeasuresAfterAmount(after)
  // Removes the dash of "200 g - rhubarb", "or so", and "of" or its equivalent in French, Spanish and Italian.
  const name = rest.replace(/^(?:[\s,–—-]|or\s(?:so|more|two)\s)*(?:(?:of|d[ei])\s+|d[’'])?/i, '')
  if (name === '') return null
  const more = findAdditionalMeasures(measures, amount)
  if (more.length === 0) return { amount, rest: name }
  // "1 cup (227 g) + 2 tbsp (28 g) butter"
  if (/^(?:[+&]|(?:plus|and|or)\b)/i.test(name)) return { amount, rest: after.trim() }
  // "1 cup (500 ml) milk" gets the name "milk (500 ml)". Amounts in names are scaled too.
  const kept = more.map(({ text }) => text).join(' / ') + (areOfEach(more, amount) ? ' each' : '')
  const food = nameBefore(name, /,|\s\(/)
  return { amount, rest: `${food} (${kept})${name.slice(food.length)}` }
}

/** Whether the measures are the size of each item, as in "4 (6 oz) fillets" and "1 can (15 oz/1½ cups) pumpkin". */
function areOfEach(
  measures: readonly MeasureInText[],
  { value, unit, expression }: MeasureInText,
): boolean {
  if (expression || !value) return false
  if (unit) return isPackage(unit) && Number.isInteger(value) && measures.some(canBePackageSize)
  // In "2 (about 3 lb) squashes" and "6 (2 lbs) thighs", the weight is that of all together.
  const isOfAll = ({ text }: MeasureInText) =>
    splitLeadingWord(text).word !== undefined || (value > 2 && /(?:lbs|pounds|kilos)$/i.test(text))
  return value !== 1 && measures.every((one) => measureKind(one.unit) === 'mass' && !isOfAll(one))
}
