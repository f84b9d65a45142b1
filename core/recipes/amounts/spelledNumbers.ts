import { GLYPHS, numbersInWords, TO_WORDS, WRITTEN_NUMBER } from './writtenNumbers'

const WHOLE: ReadonlyMap<string, number> = new Map([
  ...countedFrom(
    1,
    'one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen twenty',
  ),
  ['thirty', 30],
  ['forty', 40],
  ['fifty', 50],
  // "Ein" and "un" are left out, because "ein wenig" and "un peu" mean "a little".
  ...countedFrom(2, 'zwei drei vier fünf sechs sieben acht neun zehn'),
  ...countedFrom(2, 'deux trois quatre cinq'),
  ...countedFrom(2, 'due tre quattro cinque sei'),
  ...countedFrom(2, 'dos tres cuatro cinco seis'),
])
/** Alternatives for a regular expression, in reverse order so that "sixteen" comes before "six". */
export const SPELLED_COUNTS = [...WHOLE.keys()].reverse().join('|')
const PARTS: ReadonlyMap<string, number> = new Map([
  ['half', 2],
  ['third', 3],
  ['quarter', 4],
  ['fourth', 4],
  ['eighth', 8],
])

/** "Half", "one-fourth", "two thirds", but not "the third can" */
export const SPELLED_PART = String.raw`(?:(?:(?:an?|one)[\s-]+)?half|(?:(?:an?|one|two|three)[\s-]+)?(?<!\bthe\s)(?:third|quarter|fourth|eighth)s?)`
/** "And a half" after a whole number */
export const AND_PART = String.raw`[\s-]+(?:and|&)[\s-]+${SPELLED_PART}\b`
const AND_A_PART = new RegExp(String.raw`^(\d+|${SPELLED_COUNTS})(${AND_PART})\s+(?=\S)`, 'i')
/** "And a half" in other languages: "2 tazas y media", "1 ora e mezza" */
export const AND_HALF_TRANSLATED = String.raw`(?:y\s+medi[ao]|e\s+me(?:i|zz)[ao]|et\s+demie?)`
/** "One pound and a half of", "2 tazas y media de", but not "2 huevos y media taza de leche" */
const AND_HALF = new RegExp(
  String.raw`^(an?|\d+|${SPELLED_COUNTS})\s+(\p{L}+)\s+(?:and\s+a\s+half\s+of|${AND_HALF_TRANSLATED}(?=\s+d(?:[ei]\s|['’])))\s+(?=\S)`,
  'iu',
)
/** "Half a", "three quarters of a", but not "half-and-half" or "half-fat milk". */
const PART = new RegExp(
  String.raw`^(${SPELLED_PART})\s+(?!(?:and|fat)\b|&)(?:(?:of\s+)?(?:an?|one|1)\s+|of\s+)?(?=\S)`,
  'i',
)
/** "One ¼ ounce envelope" */
const OF_A_PART = new RegExp(String.raw`^(${SPELLED_COUNTS})\s+(?=[${GLYPHS}]|\d+[/⁄]\d)`, 'i')
/** A spelled number, but not the "twenty" of "twenty five" */
const FIRST = new RegExp(String.raw`^(${SPELLED_COUNTS})\s+(?!(?:${SPELLED_COUNTS})\b)(?=\S)`, 'i')
/** The upper end of a range such as "2 to three" */
const SECOND = new RegExp(
  String.raw`^(\d+\s*(?:-|–|${TO_WORDS})\s+)(${SPELLED_COUNTS})\s+(?=\S)`,
  'i',
)
const COUPLE = /^(?:a\s+)?couple\s+(?:of\s+)?(?=\S)/i
/** "½ of an onion", but not "2 a 3 tomates" (Spanish for "2 to 3 tomatoes") */
const OF_ONE = new RegExp(
  String.raw`^(?!\d+\s+a\s+\d)(${WRITTEN_NUMBER})\s+(?:(?:of\s+)?an?|of\s+(?:one|1))\s+(?=\S)`,
  'i',
)
const DOZEN = new RegExp(
  String.raw`^(?:an?\s+|(${WRITTEN_NUMBER})\s+)?doz(?:en|\.)?\s+(?:of\s+)?(?=\S)`,
  'i',
)

/** "Two eggs" becomes "2 eggs", "half a lemon" becomes "1/2 lemon", and "1 000 g" becomes "1000 g". */
export function replaceLeadingNumber(text: string): string {
  return text
    .replace(/^(\d{1,3})\s(?=000(?!\d))/, '$1')
    .replace(AND_A_PART, (_, whole, part) => `${digitsOf(whole)} ${partInDigits(part)} `)
    .replace(AND_HALF, (_, whole, unit) => `${digitsOf(whole)} 1/2 ${unit} `)
    .replace(PART, (_, part) => `${partInDigits(part)} `)
    .replace(OF_A_PART, (_, whole) => `${digitsOf(whole)} x `)
    .replace(FIRST, (_, whole) => `${digitsOf(whole)} `)
    .replace(SECOND, (_, first, second) => `${first}${digitsOf(second)} `)
    .replace(COUPLE, '2 ')
    .replace(OF_ONE, '$1 ')
    .replace(DOZEN, (_, count = '1') => `${12 * (numbersInWords(count)[0] ?? 1)} `)
}

export function spelledValue(words: string): number {
  return spelledValues(words)[0] ?? 1
}

/** Both ends of "two to three", or the single value. */
export function spelledValues(words: string): number[] {
  const values = numbersInWords(replaceLeadingNumber(`${words} of`))
  return values.length > 0 ? values : [1]
}

function countedFrom(first: number, words: string): [string, number][] {
  return words.split(' ').map((word, index) => [word, first + index])
}

/** "3/4" for "three-fourths" */
function partInDigits(words: string): string {
  const [part = '', count = 'one'] = words
    .toLowerCase()
    .split(/[\s-]+/)
    .reverse()
  return `${digitsOf(count)}/${PARTS.get(part.replace(/s$/, ''))}`
}

function digitsOf(word: string): string {
  return /^\d/.test(word) ? word : String(WHOLE.get(word.toLowerCase()) ?? 1)
}
