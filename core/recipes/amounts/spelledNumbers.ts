import { numbersInWords, WRITTEN_NUMBER } from './writtenNumbers'

const WHOLE: ReadonlyMap<string, number> = new Map(
  'one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen twenty'
    .split(' ')
    .map((word, index) => [word, index + 1]),
)
const WORDS = [...WHOLE.keys()].join('|')
const PARTS: ReadonlyMap<string, number> = new Map([
  ['half', 2],
  ['third', 3],
  ['quarter', 4],
])

/** "One and a half" */
const AND_A_PART = new RegExp(
  String.raw`^(\d+|${WORDS})\s+and\s+(?:an?|one)\s+(half|third|quarter)\s+(?=\S)`,
  'i',
)
/** "Half a", "three quarters of a", but no "half-and-half" and no "half-fat milk". */
const PART =
  /^(?:(?:(an?|one|two|three)[\s-]+)?(third|quarter)s?|(?:an?\s+|one\s+)?(half))\s+(?!and\b|fat\b)(?:(?:of\s+)?an?\s+|of\s+)?(?=\S)/i
/** Not the "twenty" of "twenty five" */
const FIRST = new RegExp(String.raw`^(${WORDS})\s+(?!(?:${WORDS})\b)(?=\S)`, 'i')
const SECOND = new RegExp(String.raw`^(\d+\s*(?:-|–|to|or)\s+)(${WORDS})\s+(?=\S)`, 'i')
const COUPLE = /^(?:a\s+)?couple\s+(?:of\s+)?(?=\S)/i
/** "½ of an onion" */
const OF_ONE = new RegExp(String.raw`^(${WRITTEN_NUMBER})\s+(?:of\s+)?an?\s+(?=\S)`, 'i')
const DOZEN = new RegExp(
  String.raw`^(?:an?\s+|(${WRITTEN_NUMBER})\s+)?dozen\s+(?:of\s+)?(?=\S)`,
  'i',
)

/** The text with the number that it begins with in digits: "two eggs", "1 000 g", "half a lemon", "a dozen rolls". */
export function beginInDigits(text: string): string {
  return text
    .replace(/^(\d{1,3})\s(?=000(?!\d))/, '$1')
    .replace(
      AND_A_PART,
      (_, whole, part) => `${digitsOf(whole)} 1/${PARTS.get(part.toLowerCase())} `,
    )
    .replace(PART, (_, count = 'one', part, half) => {
      return `${digitsOf(count)}/${PARTS.get((part ?? half).toLowerCase())} `
    })
    .replace(FIRST, (_, whole) => `${digitsOf(whole)} `)
    .replace(SECOND, (_, first, second) => `${first}${digitsOf(second)} `)
    .replace(COUPLE, '2 ')
    .replace(OF_ONE, '$1 ')
    .replace(DOZEN, (_, count = '1') => `${12 * (numbersInWords(count)[0] ?? 1)} `)
}

function digitsOf(word: string): string {
  return /^\d/.test(word) ? word : String(WHOLE.get(word.toLowerCase()) ?? 1)
}
