import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { recipeLeadingCountWord, recipeUnitWord } from '@fendles/core/recipes/amounts/countWords'
import { MEASURE_UNITS, recipeUnitName } from '@fendles/core/recipes/amounts/recipeUnits'
import { numbersInWords } from '@fendles/core/recipes/amounts/stepMeasures'
import { WRITTEN_NUMBER } from '@fendles/core/recipes/amounts/writtenNumbers'
import type {
  Amount,
  IngredientLine,
  QuantityPart,
  VolumeConvention,
} from '@fendles/core/recipes/records/recordContents'
import type { FoundIngredient } from './foundRecipe'

const NUMBER = `(?:${WRITTEN_NUMBER})`
const LEAD =
  /^(?:(about|approx(?:\.|imately)?|around|roughly|generous|heaped|heaping|level|scant)\s+)?/i
const FIRST_NUMBER = new RegExp(`^\\s*(${NUMBER})`)
const TO_NUMBER = new RegExp(`^\\s*(?:-|–|—|to\\b|or\\b)\\s*(${NUMBER})`, 'i')
/** "1 cup plus 2 tbsp", and "1 lb 5 oz". */
const PLUS_NUMBER = new RegExp(`^\\s*(?:(?:\\+|&|(?:plus|and)\\b)\\s*)?(${NUMBER})`, 'i')
const TIMES = /^\s*[x×]\s*(?=\d)/i
const UNIT = /^\s*-?\s*(fl(?:uid|\.)?\s*(?:oz|ounces?)|["″]|\p{L}+)\.?(?![\p{L}\p{N}])/iu
/** The same measure again, in the other system: "/9oz", "/1 lb 2 oz", "/12 fl oz". */
const AGAIN = new RegExp(
  `^\\s*/\\s*${NUMBER}\\s*(fl\\.?\\s*oz|\\p{L}+)\\.?(?:\\s*${NUMBER}\\s*(?:oz|ounces?)\\b)?`,
  'iu',
)
/** "1 heaped tablespoon": what comes between the number and its spoon. */
const FILLED = new RegExp(
  `^(${NUMBER})\\s+(heaped|heaping|rounded|level|scant|generous)\\s+(\\p{L}.*)$`,
  'iu',
)
const IN_BRACKETS = new RegExp(
  `^\\s*(\\((?:about |approx\\.? |~ ?)?${NUMBER}\\s*-?\\s*(\\p{L}+)\\))`,
  'iu',
)
/** "Butter, 200 g", "Eggs: 2" and "milk x2", but not "WD-40". */
const SEPARATOR = '[–—:,×]|(?<=\\s)[-x]|-(?=[\\d.,]+\\s*\\p{L})'
const AT_END = new RegExp(
  `^(.*\\p{L}\\)?)(?:\\s*(${SEPARATOR})\\s*|\\s+)\\(?(${NUMBER}[^,;]*)$`,
  'u',
)
const OPTIONAL = /\s*\(\s*optional\s*\)|,?\s*\boptional\b(?=\s*(?:,|$))/i
/** "Boneless, skinless chicken thighs": not every comma ends the name. */
const ONLY_DESCRIBES =
  /^(?:(?:\p{L}+less|large|small|medium|big|fresh|dried|ripe|raw|whole|cold|warm|hot|thick|thin|good|firm|lean|free-range|organic)\s*)+$/iu
const LARGEST = 100_000

const SPOKEN = new Map(
  'one two three four five six seven eight nine ten eleven twelve'
    .split(' ')
    .map((word, index) => [word, String(index + 1)]),
)

type Read = { amount: Omit<Amount, 'volumeConvention'>; rest: string }

/** Parts "200 g butter, softened" into its amount, its name and what is done with it. */
export function readIngredient(
  { text, group }: FoundIngredient,
  volumeConvention: VolumeConvention,
): Omit<IngredientLine, 'id'> {
  const said = text.replace(OPTIONAL, '').trim() || text
  const written = withDigits(collapseWhitespace(said.replaceAll('⁄', '/')))
  const read = amountAtStart(written) ?? amountAtEnd(written)
  const { name, preparation } = partsOf(read?.rest ?? written)
  const none = { value: null, upperValue: null, unit: null, text: '' }
  return {
    text: name,
    amount: read ? { ...read.amount, volumeConvention } : { ...none, volumeConvention: null },
    preparation,
    group,
    optional: OPTIONAL.test(text),
  }
}

/** "Two eggs", "half a lemon", "a pinch of salt" and "2x milk" as numbers, so that they follow the servings. */
function withDigits(text: string): string {
  const [, count, filled, measured = ''] = FILLED.exec(text) ?? []
  if (filled && unitAt(measured)) return `${count} ${measured}, ${filled}`
  const times = /^(\d+)\s*[x×]\s+(\p{L}.*)$/u.exec(text)
  if (times) return `${times[1]} ${times[2]}`
  const [, word = '', rest = ''] = /^(\p{L}+)\s+(.*)$/u.exec(text) ?? []
  const first = word.toLowerCase()
  const number = SPOKEN.get(first)
  if (number) return `${number} ${rest}`
  if (first === 'half') return `½ ${rest.replace(/^(?:an?|of an?|of)\s+/i, '')}`
  if (first !== 'a' && first !== 'an') return text
  if (/^dozen\s/i.test(rest)) return rest.replace(/^dozen/i, '12')
  const isCounted = recipeLeadingCountWord(rest) || unitAt(rest)
  return isCounted ? `1 ${rest}` : text
}

function amountAtStart(text: string): Read | null {
  const [leading = '', lead] = LEAD.exec(text) ?? []
  const first = partAt(text.slice(leading.length))
  if (!first) return null
  const { part } = first
  const packed = packageAt(first)
  if (packed) return packed
  const words = (amount: string) => (lead ? `${lead} ${amount}` : amount)

  const upper = numberAfter(TO_NUMBER, first.rest)
  if (upper && upper.value > part.value) {
    const unit = part.unit ? null : unitAt(upper.rest)
    const again = part.unit ? unitAt(upper.rest) : null
    // Either both have the unit, or the second has it for both.
    const rest = unit?.rest ?? (again?.unit === part.unit ? again?.rest : null) ?? upper.rest
    const unitText = part.unitText ?? unit?.written
    const amount = [`${part.numberText}–${upper.written}`, unitText].filter(Boolean).join(' ')
    const ends = {
      value: part.value,
      upperValue: upper.value,
      unit: part.unit ?? unit?.unit ?? null,
    }
    return finished({ ...ends, text: words(amount) }, rest)
  }

  const parts = [part]
  let { rest } = first
  for (let more = PLUS_NUMBER.exec(rest); more && part.unit; more = PLUS_NUMBER.exec(rest)) {
    const next = partAt(rest.slice(more[0].length - (more[1] ?? '').length))
    if (!next?.part.unit) break
    parts.push(next.part)
    rest = next.rest
  }
  if (parts.length > 1) {
    const all = parts.map((one) => one.text).join(' + ')
    const sum = { value: null, upperValue: null, unit: null, text: words(all) }
    return finished({ ...sum, expression: { kind: 'sum', parts } }, rest)
  }
  const { value, unit, text: measure } = part
  return finished({ value, upperValue: null, unit, text: words(measure) }, rest)
}

/** "2 x 400 g tins tomatoes" and "1 (14 oz) can beans". */
function packageAt({ part: count, rest }: PartAt): Read | null {
  if (count.unit) return null
  const times = TIMES.exec(rest)?.[0]
  const inner = rest.slice(times?.length).replace(/^\s*\(([^()]{1,20})\)/, ' $1')
  const size = partAt(inner)
  const counted = size?.part.unit ? recipeLeadingCountWord(size.rest) : null
  if (!size?.part.unit || (!times && !counted)) return null
  const packageName = counted?.word ?? ''
  const text = `${count.text} × ${size.part.text} ${packageName}`.trim()
  // What is drained weighs less than its tin says.
  const edibleWeight = !/\bdrained\b/i.test(size.rest)
  const expression = { kind: 'package', count, size: size.part, packageName, edibleWeight } as const
  const unit = packageName ? recipeUnitWord(packageName.toLowerCase(), 1) : null
  return finished(
    { value: count.value, upperValue: null, unit, text, expression },
    counted?.rest ?? size.rest,
  )
}

function finished(amount: Read['amount'], after: string): Read | null {
  const again = AGAIN.exec(after)
  let rest = again && isMeasure(again[1]) ? after.slice(again[0].length) : after
  const [whole = '', brackets = '', unit] = IN_BRACKETS.exec(rest) ?? []
  const isMore = whole !== '' && isMeasure(unit)
  if (isMore) rest = rest.slice(whole.length)
  rest = rest.replace(/^[\s,]*(?:of\s+)?/i, '').trim()
  if (rest === '') return null
  if (!isMore || kindOf(unit) === kindOf(amount.unit)) return { amount, rest }
  // The weight of a cup is worth keeping, and behind the name it still follows the servings.
  const [name = '', ...others] = rest.split(',')
  return { amount, rest: [`${name.trim()} ${brackets}`, ...others].join(',') }
}

function amountAtEnd(text: string): Read | null {
  const [, name = '', separator, ending = ''] = AT_END.exec(text) ?? []
  // A name behind it makes it read like any other amount.
  const read = amountAtStart(`${ending.replace(/\)$/, '')} ${name}`)
  if (!read || read.rest !== name) return null
  return read.amount.unit !== null || (separator && separator !== ',') ? read : null
}

type PartAt = { part: QuantityPart & { numberText: string }; rest: string }

function partAt(text: string): PartAt | null {
  const number = numberAfter(FIRST_NUMBER, text)
  if (!number) return null
  const { value, written, rest } = number
  const unit = unitAt(rest)
  // "7-Up", "1e999" and "2% milk" have no amounts.
  if (!unit && /^(?:-?\p{L}|\s?%)/u.test(rest) && !TIMES.test(rest)) return null
  if (!unit) return { part: { value, unit: null, text: written, numberText: written }, rest }
  const unitText = unit.written
  // Nobody weighs so exactly: it parts the thousands, as in much of Europe.
  const isThousands = /^[1-9]\d{0,2}\.\d{3}$/.test(written) && /^(?:g|ml)$/.test(unit.unit)
  const part = {
    value: isThousands ? value * 1000 : value,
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
  const thousands = /^\d{1,3}$/.test(written.replace(/,\d{3}$/, '')) && /,\d{3}$/.test(written)
  const [value = 0] = numbersInWords(thousands ? written.replace(',', '') : written)
  // "00 flour" and what is no amount at all.
  return value > 0 && value <= LARGEST && !/^\d/.test(rest) ? { value, written, rest } : null
}

/** Units of weight, volume and length, and words such as "cloves". */
function unitAt(text: string): { unit: string; written: string; rest: string } | null {
  // French spoons, and no cups.
  if (/^\s*c\.?\s*à\s/iu.test(text)) return null
  const [whole = '', word = ''] = UNIT.exec(text) ?? []
  if (isMeasure(word)) {
    return { unit: recipeUnitName(word), written: word, rest: text.slice(whole.length) }
  }
  const counted = recipeLeadingCountWord(text)
  if (!counted) return null
  const unit = recipeUnitWord(counted.word.toLowerCase(), 1)
  return { unit, written: counted.word, rest: ` ${counted.rest}` }
}

function isMeasure(word: string | undefined): boolean {
  const kind = kindOf(word)
  return kind !== undefined && kind !== 'temperature'
}

function kindOf(unit: string | null | undefined) {
  return MEASURE_UNITS.get(recipeUnitName(unit ?? ''))?.kind
}

function partsOf(words: string): { name: string; preparation: string | null } {
  const pieces = words.split(/,\s+(?![^(]*\))/)
  const first = pieces.findIndex((piece) => !ONLY_DESCRIBES.test(piece))
  const name = pieces.slice(0, first + 1).join(', ') || words
  const preparation = first === -1 ? '' : pieces.slice(first + 1).join(', ')
  return { name: name.trim(), preparation: preparation.trim() || null }
}
