import { GLYPHS, numbersInWords, TO_WORDS, WRITTEN_NUMBER } from './writtenNumbers'

const WHOLE: ReadonlyMap<string, number> = new Map([
  ...countedFrom(
    1,
    'one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen twenty',
  ),
  // "Un peu" and "ein wenig" are no one.
  ...countedFrom(2, 'zwei drei vier fünf sechs sieben acht neun zehn'),
  ...countedFrom(2, 'deux trois quatre cinq'),
])
/** As alternatives of a pattern, the longer before the shorter. */
export const SPELLED_COUNTS = [...WHOLE.keys()].reverse().join('|')
const PARTS: ReadonlyMap<string, number> = new Map([
  ['half', 2],
  ['third', 3],
  ['quarter', 4],
])

/** "And a half" behind a whole number */
export const AND_PART = String.raw`\s+(?:and|&)\s+(?:(?:an?|one)\s+)?(?:half|third|quarter)\b`
const AND_A_PART = new RegExp(String.raw`^(\d+|${SPELLED_COUNTS})(${AND_PART})\s+(?=\S)`, 'i')
/** "One pound and a half of" */
const AND_HALF = new RegExp(
  String.raw`^(an?|\d+|${SPELLED_COUNTS})\s+(\p{L}+)\s+and\s+a\s+half\s+of\s+(?=\S)`,
  'iu',
)
/** "Half a", "three quarters of a", but no "half-and-half" and no "half-fat milk". */
const PART =
  /^(?:(?:(an?|one|two|three)[\s-]+)?(third|quarter)s?|(?:an?\s+|one\s+)?(half))\s+(?!and\b|fat\b)(?:(?:of\s+)?(?:an?|one)\s+|of\s+)?(?=\S)/i
/** "One ¼ ounce envelope" */
const OF_A_PART = new RegExp(String.raw`^(${SPELLED_COUNTS})\s+(?=[${GLYPHS}]|\d+[/⁄]\d)`, 'i')
/** Not the "twenty" of "twenty five" */
const FIRST = new RegExp(String.raw`^(${SPELLED_COUNTS})\s+(?!(?:${SPELLED_COUNTS})\b)(?=\S)`, 'i')
const SECOND = new RegExp(
  String.raw`^(\d+\s*(?:-|–|${TO_WORDS})\s+)(${SPELLED_COUNTS})\s+(?=\S)`,
  'i',
)
const COUPLE = /^(?:a\s+)?couple\s+(?:of\s+)?(?=\S)/i
/** "½ of an onion", but not "2 a 3 tomates" */
const OF_ONE = new RegExp(
  String.raw`^(?!\d+\s+a\s+\d)(${WRITTEN_NUMBER})\s+(?:of\s+)?an?\s+(?=\S)`,
  'i',
)
const DOZEN = new RegExp(
  String.raw`^(?:an?\s+|(${WRITTEN_NUMBER})\s+)?doz(?:en|\.)?\s+(?:of\s+)?(?=\S)`,
  'i',
)

/** The text with the number that it begins with in digits: "two eggs", "1 000 g", "half a lemon", "a dozen rolls". */
export function beginInDigits(text: string): string {
  return text
    .replace(/^(\d{1,3})\s(?=000(?!\d))/, '$1')
    .replace(
      AND_A_PART,
      (_, whole, part) =>
        `${digitsOf(whole)} 1/${PARTS.get(part.toLowerCase().split(/\s/).at(-1))} `,
    )
    .replace(AND_HALF, (_, whole, unit) => `${digitsOf(whole)} 1/2 ${unit} `)
    .replace(PART, (_, count = 'one', part, half) => {
      return `${digitsOf(count)}/${PARTS.get((part ?? half).toLowerCase())} `
    })
    .replace(OF_A_PART, (_, whole) => `${digitsOf(whole)} x `)
    .replace(FIRST, (_, whole) => `${digitsOf(whole)} `)
    .replace(SECOND, (_, first, second) => `${first}${digitsOf(second)} `)
    .replace(COUPLE, '2 ')
    .replace(OF_ONE, '$1 ')
    .replace(DOZEN, (_, count = '1') => `${12 * (numbersInWords(count)[0] ?? 1)} `)
}

/** Of "half a", "one" and "six". */
export function spelledValue(words: string): number {
  return numbersInWords(beginInDigits(`${words} of`))[0] ?? 1
}

function countedFrom(first: number, words: string): [string, number][] {
  return words.split(' ').map((word, index) => [word, first + index])
}

function digitsOf(word: string): string {
  return /^\d/.test(word) ? word : String(WHOLE.get(word.toLowerCase()) ?? 1)
}
