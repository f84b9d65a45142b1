import { UNSPACED_SCRIPTS } from '../values/unspacedScripts'

/** Marks are part of their word, as vowels are in Hindi; the selectors only colour an emoji. */
const NO_PART_OF_A_WORD = /(?:[^\p{L}\p{M}\p{N}]|\p{Variation_Selector})+/gu
/** Symbols tell names apart, and so do the signs of "C#", "50%" and "A&B". */
const NO_PART_OF_A_NAME =
  /(?:(?![%&@]|(?<=\p{L})#)[\s\p{P}]|[\p{Variation_Selector}\u00ad\u200b\u200e\u200f])+/gu
const KATAKANA = '\\p{Script=Katakana}\\u30fc'
/** Without spaces between words, one can begin or end at any letter; a katakana word is one run. */
const UNSPACED_EDGE = new RegExp(
  `^(?!.\\p{M}|[${KATAKANA}]{2})(?:[${UNSPACED_SCRIPTS}]|.[${UNSPACED_SCRIPTS}])`,
  'su',
)
/**
 * Accents are often left out, and so are the vowels of Hebrew and Arabic. Elsewhere a mark makes
 * another letter, as in "パリ" and "バリ": the first group is such a letter.
 */
const NEEDED_OR_ANY_MARK =
  /((?![\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{Script=Hebrew}\p{Script=Arabic}])\p{L}[\p{M}ー]+|[иіу][\u0306\u0308])|\p{Diacritic}/giu
/** Korean writes endings onto a word, as in "서울에서". */
const KOREAN_ENDING = /^\p{Script=Hangul}{3}$/u

/** The form in which names of people, places and things are stored for matching. */
export function normalizeThingName(name: string): string {
  const bare = name.normalize('NFKD').replace(NEEDED_OR_ANY_MARK, '$1')
  return collapseWhitespace(bare).toLowerCase()
}

/** Lower-case words parted by single spaces: case and punctuation don't count in a match. */
export function foldForMatch(text: string): string {
  return foldCase(text).replace(NO_PART_OF_A_WORD, ' ').trim()
}

/** Equal for names that say the same, whatever their case, spaces and punctuation. */
export function foldName(name: string): string {
  return foldCase(name).replace(NO_PART_OF_A_NAME, ' ').trim()
}

export function containsWholeWords(text: string, words: string): boolean {
  return wordFinder(text)(words)
}

/** Tells of any words whether the text contains them whole, and reads the text only once for all. */
export function wordFinder(text: string): (words: string) => boolean {
  const folded = foldForMatch(text)
  return (words) => holdsWhole(folded, foldForMatch(words))
}

function holdsWhole(folded: string, wanted: string): boolean {
  if (wanted === '') return false
  for (let at = folded.indexOf(wanted); at !== -1; at = folded.indexOf(wanted, at)) {
    const end = at + wanted.length
    const isEnded = isWordEdge(folded, end) || KOREAN_ENDING.test(folded.slice(end - 2, end + 1))
    if (isWordEdge(folded, at) && isEnded) return true
    do at++
    while (!isWordEdge(folded, at))
  }
  return false
}

/** Whether nothing of the text can be seen: spaces, controls and letters that draw nothing. */
export function isBlank(text: string): boolean {
  return /^[\s\p{Cc}\p{Cf}\u115f\u1160\u2800\u3164\uffa0]*$/u.test(text)
}

export function collapseWhitespace(text: string): string {
  const trimmed = text.trim()
  // Lists fold thousands of texts, and nearly all of them are tidy.
  return /\s\s|[^\S ]/.test(trimmed) ? trimmed.replace(/\s+/g, ' ') : trimmed
}

/** Letters with accents have two spellings, and the Turkish "İ" leaves its dot behind. */
export function foldCase(text: string): string {
  return text.normalize('NFC').toLowerCase().replaceAll('i\u0307', 'i')
}

function isWordEdge(text: string, at: number): boolean {
  const around = text.slice(Math.max(0, at - 1), at + 1)
  return at <= 0 || at >= text.length || around.includes(' ') || UNSPACED_EDGE.test(around)
}
