import type { Amount } from '../records/recordContents'
import { isPackage, recipeCountName, recipeUnitWord } from './countWords'
import { displayRecipeAmount } from './displayRecipeAmount'
import { formatRecipeAmount } from './formatRecipeAmount'
import { mayBeSeveral, unitAt } from './readAmount'
import { measureKind, recipeUnitIsHousehold } from './recipeUnits'
import { isDegree } from './stepMeasures'
import { holdsNumeral, numbersInWords, stopPartsThousands, WRITTEN_NUMBER } from './writtenNumbers'

/** How much there is of something, where it stands in the words, and what it is for more or fewer servings. */
export type SaidAmount = {
  kind: 'amount'
  start: number
  end: number
  scaled: (scale: number) => string
}

/** What a number in the words of an ingredient says. */
type Said =
  | SaidAmount
  /** How large each of them is. */
  | { kind: 'size' }
  /** Nothing that servings could change: "2% milk", "soaked for 20 minutes". */
  | { kind: 'name' }
  | { kind: 'unclear' }

const NUMBER = `(?:${WRITTEN_NUMBER})`
/** "Juice of half a lemon", "(about half a squash)", "eggs plus one yolk" */
const SPELLED = String.raw`(?<=\b(?:juice|zest|rind|peel)\s+(?:of|from)\s+|\b(?:about|roughly)\s+)(?:half|an?)(?=\s)|(?<=\b(?:of|from|plus|and|or)\s+)(?:one|two|three|four)(?=\s)`
const SPELLED_VALUES: ReadonlyMap<string, number> = new Map([
  ['half', 0.5],
  ['two', 2],
  ['three', 3],
  ['four', 4],
])
const SPACED_THOUSANDS = String.raw`[1-9]\d{0,2}\s\d{3}(?=\s?(?:g|ml)\b)`
const NUMBERS = new RegExp(
  String.raw`${SPELLED}|(?<![\p{Script=Latin}\p{Nd}#.,'’-]|\d[:/])(${SPACED_THOUSANDS}|${NUMBER})(?:-?\s*(?:[-–—]|to\b|or\b)\s*(${NUMBER}))?`,
  'giu',
)
const AFTER_NAME =
  /(?<!\p{L})(?:notes?|steps?|tips?|typ[eo]?|no\.?|nr\.?|number|grade|sizes?|recipe|page|größe|gas|mark|stufe)\s*$/iu
const TIME = '(?:sec(?:ond)?|min(?:ute)?|hour|hr|h|day|week|month|year|time)s?'
const IS_NAME = new RegExp(
  String.raw`^(?:\s?%|[/:]\d|\s?(?:up|spice|count)\b|[\s-]in[\s-]\d|(?:st|nd|rd|th)\b|[\s-]*(?:[°º℃℉]|degrees?\b|(?:(?:more|full|additional)\s+)?${TIME}\b))`,
  'i',
)
const OF_EACH =
  /^(?:[^\p{N},;()]*\bat a time\b|[^,;()]*\b(?:each|apiece|per\s+\p{L}+)\s*(?=[.,;()]|$))/iu
const BEFORE_SIZE = /(?:(?<!\p{L})(?:à|je|@)|(?<!\p{L})[x×])\s*$/iu
/** "Cut into 8 wedges" */
const CUT = /\b(?:into|cut\s+in)\s*$/i
/** "(about 8)", "juice of 2 lemons", "or 3 egg whites" */
const JOINED =
  /(?:[(,;+&~≈/=]|\s[-–—]|\d\s*(?:lbs?|pounds?|kg|cups?)\.?|\b(?:about|approx(?:imately)?\.?|around|roughly|from|of|or|plus|and|with|in|to|less|minus|get|gives?|makes?|yields?))\s*$/i
/** What is counted, up to where something else is said: "½ a lemon", "2 of the eggs" */
const COUNTED =
  /^\s+(?:an?\s+)?((?:[^\s.,;()]+\s+){0,4}?[^\s.,;()]+)(?=\s*(?:[.,;()]|$)|\s(?:for|to|at|in|into|from|with|and|or|plus|over|on)\s)/i
const TIMES_NUMBER = new RegExp(`^\\s*[x×]\\s*${NUMBER}`)
const ONLY_SIZED = /^(?:large|medium|small|whole|more)(?:\s+ones?)?$/i

/** "Thirty prunes", "zwei Eier", "le jus d'un citron", "mezza cipolla" */
const WORD_COUNT =
  /(?<!\p{L})(?:twenty|thirty|forty|fifty|ein(?:e[mnrs]?)?|halbe[mnrs]?|zwei|drei|vier|une?|demie?|deux|trois|quatre|una?|medi[oa]|dos|tres|cuatro|mezz[oa]|due|quattro|uma?|mei[oa]|dois|duas|três|een|halve|twee|drie|två|tre|fyra)\s+(?!(?:peu|po(?:co|uco)?|chorrito|wenig|bisschen|paar)\b)\p{L}|(?!\d)\p{Nd}/iu

/** The words of an ingredient for more or fewer servings: "flour (280 g)" becomes "flour (560 g)". */
export function scaledWords(text: string, scale: number, amount: Amount): string {
  if (scale === 1) return text
  let words = ''
  let end = 0
  for (const said of amountsSaid(text, amount)) {
    words += text.slice(end, said.start) + said.scaled(scale)
    end = said.end
  }
  return words + text.slice(end)
}

/** In their order, none within another. */
export function amountsSaid(text: string, amount: Amount): SaidAmount[] {
  const kept: SaidAmount[] = []
  for (const said of numbersSaid(text, amount))
    if (said.kind === 'amount' && said.start >= (kept.at(-1)?.end ?? 0)) kept.push(said)
  return kept
}

/** Whether they hold an amount that can't follow the servings. */
export function wordsStayBehind(text: string, amount: Amount): boolean {
  const isCounted = amount.value !== null || amount.expression !== undefined
  return (
    (!isCounted && WORD_COUNT.test(text)) ||
    numbersSaid(text, amount).some(
      // "9-inch pie crust" is one of them.
      ({ kind }) => kind === 'unclear' || (kind === 'size' && !isCounted),
    )
  )
}

function numbersSaid(text: string, amount: Amount): Said[] {
  return Array.from(text.matchAll(NUMBERS), (match) => numberSaid(text, match, amount))
}

type Place = { before: string; words: string; after: string; start: number }

/** What stands further away says nothing of a number, and takes long to look through. */
const NEAR = 100

function numberSaid(text: string, match: RegExpExecArray, amount: Amount): Said {
  const [words, lower = '', upper = ''] = match
  const { index: start } = match
  const end = start + words.length
  const before = text.slice(Math.max(0, start - NEAR), start)
  const after = text.slice(end, end + NEAR)
  const plain = lower.replace(/^(\d+)\s(?=\d{3}$)/, '$1')
  // "1 500 g flour" may be one bag of 500 g, "duck (1 500 g)" not.
  if (start === 0 && mayBeSeveral(text)) return { kind: 'unclear' }
  const [value = 0] = plain ? numbersInWords(plain) : [SPELLED_VALUES.get(words.toLowerCase()) ?? 1]
  const [upperValue = null] = numbersInWords(upper)
  const isHeat = isDegree(value, { before, after })
  // "80/20 beef" and "16/20 shrimp"
  const isRatio = /^\d+\/\d+$/.test(lower) && (value >= 1 || /\/(?:1[7-9]|[2-9]\d)/.test(lower))
  if (value === 0 || isHeat || isRatio || AFTER_NAME.test(before) || IS_NAME.test(after))
    return { kind: 'name' }
  if (BEFORE_SIZE.test(before) || OF_EACH.test(after)) return { kind: 'size' }
  const ends = { value, upperValue }
  const place = { before, words, after, start }
  return measureSaid(ends, place, amount) ?? countSaid(ends, place, amount)
}

type Ends = Pick<Amount, 'value' | 'upperValue'>

function measureSaid(ends: Ends, place: Place, amount: Amount): Said | null {
  const { before, words, after, start } = place
  const unit = unitAt(after)
  if (!unit) return null
  const kind = measureKind(unit.unit)
  const isCut = kind === undefined && CUT.test(before)
  if (isCut || kind === 'length' || after.startsWith('-')) return { kind: 'size' }
  // "Plus a 400 g tin"
  if (kind && isPackage(/\p{L}+/u.exec(unit.rest)?.[0])) return { kind: 'unclear' }

  const isCount = amount.value !== null && amount.unit === null && !amount.expression
  const isPacked = isPackage(amount.unit) && !amount.expression
  // One takes two "2 lb chickens" or "(4 to 5 oz) fillets", and two cans of "coconut milk (14 oz)".
  const isOfEach =
    (isCount && (!JOINED.test(before) || /^\(\D*$/.test(before))) ||
    (isPacked && !recipeUnitIsHousehold(unit.unit))
  if (kind && isOfEach && !/^\s*(?:in\s+)?total\b/i.test(unit.rest)) return { kind: 'size' }

  const measure = words + after.slice(0, after.length - unit.rest.length)
  const said = /^\s*(?:\p{Lu}|$)/u.test(unit.rest) ? measure.replace(/\.$/, '') : measure
  const isOfOne =
    isCount &&
    amount.value === 1 &&
    kind === 'mass' &&
    /(?:^|[(,])\s*(?:(?:about|approx\S*|~)\s*)?$/i.test(before) &&
    /^\s*(?:[,;)]|$)/.test(unit.rest)
  const scaled = (scale: number) => {
    // "1 chicken (4 lb)"
    if (isOfOne && scale > 1) return `${said} each`
    const times = stopPartsThousands(words, unit.unit) ? scale * 1000 : scale
    const written = writeScaled({ ...ends, unit: unit.written }, times)
    // "400g"
    return /^\p{L}/u.test(after) ? written.replace(/(?<=^[\d.,]+) /, '') : written
  }
  return { kind: 'amount', start, end: start + said.length, scaled }
}

function countSaid(ends: Ends, place: Place, amount: Amount): Said {
  const { before, words, after, start } = place
  if (CUT.test(before) || /^-?\p{Script=Latin}/u.test(after)) return { kind: 'name' }
  const scaled = (scale: number) => writeScaled({ ...ends, unit: null }, scale)
  const number = { kind: 'amount', start, end: start + words.length, scaled } as const
  const [times] = TIMES_NUMBER.exec(after) ?? []
  if (times) {
    const isSurface = measureKind(unitAt(after.slice(times.length))?.unit) === 'length'
    return isSurface ? { kind: 'size' } : number
  }
  // "Juice of 2 lemons", but not "San Marzano 28 tomatoes"
  if (start > 0 && amount.value !== null && !JOINED.test(before)) return { kind: 'unclear' }
  if (/^\s*(?:[,;()]|$)/.test(after)) return number
  const [counted = '', food = ''] = COUNTED.exec(after) ?? []
  if (ONLY_SIZED.test(food)) return number
  const named = namedCount(food)
  // "One ¼ ounce envelope"
  if (!named || holdsNumeral(food)) return { kind: 'unclear' }
  return {
    ...number,
    end: number.end + counted.length,
    scaled: (scale) => `${scaled(scale)} ${named((ends.upperValue ?? ends.value ?? 1) * scale)}`,
  }
}

/** "Tomatoes chopped" as its count asks for it; null if nobody knows what is counted. */
function namedCount(words: string): ((count: number) => string) | null {
  const nameFor = (name: string, count: number) =>
    recipeCountName(recipeUnitWord(name, count), count)
  for (let end = words.length; end > 0; end = words.lastIndexOf(' ', end - 1)) {
    const name = words.slice(0, end)
    if (nameFor(name, 1) === nameFor(name, 2)) continue
    // "1 of the eggs", "10 grinds of pepper"
    if (/\bof\s/i.test(name)) return () => words
    return (count) => nameFor(name, count) + words.slice(end)
  }
  return null
}

/** As the amount itself is written for so many. */
function writeScaled(words: Ends & Pick<Amount, 'unit'>, scale: number): string {
  const source: Amount = { ...words, text: '', volumeConvention: null }
  const { amount } = displayRecipeAmount(source, scale, 'original')
  return formatRecipeAmount(amount, 'en-US', { source, kitchen: true })
}
