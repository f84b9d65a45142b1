import { UNSPACED_SCRIPTS } from '../values/unspacedScripts'

/**
 * Combining marks are part of a word (vowels in Hindi, for example). Variation selectors aren't, because they only
 * change how an emoji looks.
 */
const NON_WORD_CHARACTERS = /(?:[^\p{L}\p{M}\p{N}]|\p{Variation_Selector})+/gu
/** Symbols that distinguish names are kept: "C#", "50%", "A&B". */
const NON_NAME_CHARACTERS =
  /(?:(?![%&@]|(?<=\p{L})#)[\s\p{P}]|[\p{Variation_Selector}\u00ad\u200b\u200e\u200f])+/gu
const KATAKANA = '\\p{Script=Katakana}\\u30fc'
/** Scripts without spaces: a word can begin or end at any letter, except that a run of katakana is one word. */
const UNSPACED_EDGE = new RegExp(
  `^(?!.\\p{M}|[${KATAKANA}]{2})(?:[${UNSPACED_SCRIPTS}]|.[${UNSPACED_SCRIPTS}])`,
  'su',
)
/**
 * Replacing each match with `$1` removes accents, and the vowel marks of Hebrew and Arabic, because
 * people often omit them: "Café" becomes "Cafe". Marks that make a different letter stay, as in "バ"
 * or the Cyrillic "й", because the first group matches the letter together with its mark.
 */
const NEEDED_OR_ANY_MARK =
  /((?![\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{Script=Hebrew}\p{Script=Arabic}])\p{L}[\p{M}ー]+|[иіу][\u0306\u0308])|\p{Diacritic}/giu
/**
 * Korean attaches particles to words: "서울에서" ("in Seoul") contains the word "서울". Matches the last
 * two letters of the word and the first letter of the particle.
 */
const KOREAN_ENDING = /^\p{Script=Hangul}{3}$/u

/** The form in which names of people, places and things are stored for matching. */
export function normalizeThingName(name: string): string {
  const bare = name.normalize('NFKD').replace(NEEDED_OR_ANY_MARK, '$1')
  return collapseWhitespace(bare).toLowerCase()
}

/** Phones write “Juno’s” where keyboards write "Juno's". */
export function straightenApostrophes(text: string): string {
  return text.replace(/[‘’ʼ]/g, "'")
}

/**
 * For finding a name by typing part of it. Ignores case, accents and the kind of apostrophe. Imported folders often have
 * hyphens or underscores instead of spaces, so "reading list" also finds "reading-list".
 */
export function foldTypedName(name: string): string {
  const spaced = straightenApostrophes(name).replace(/[\p{Pd}_]/gu, ' ')
  return withoutDotlessI(normalizeThingName(spaced))
}

/** The Turkish "Işık" is "ışık" in lower case, but this app, like most, turns every "I" into "i". */
export function withoutDotlessI(text: string): string {
  return text.replaceAll('ı', 'i')
}

/** Lower-case words separated by single spaces, without punctuation. */
export function foldForMatch(text: string): string {
  return foldCase(text).replace(NON_WORD_CHARACTERS, ' ').trim()
}

/** For comparing names: "AC/DC" becomes "ac dc". */
export function foldName(name: string): string {
  return foldCase(name).replace(NON_NAME_CHARACTERS, ' ').trim()
}

export function containsWholeWords(text: string, words: string): boolean {
  return wordFinder(text)(words)
}

/** For checking many words in one text: the text is prepared only once. */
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

/** Whether the text has no visible character: only spaces, controls and characters that draw nothing. */
export function isBlank(text: string): boolean {
  return /^[\s\p{Cc}\p{Cf}\u115f\u1160\u2800\u3164\uffa0]*$/u.test(text)
}

export function collapseWhitespace(text: string): string {
  // Single spaces aren't matched, because replacing every space with a space would be slow in long texts.
  return text.trim().replace(/\s{2,}|[^\S ]/g, ' ')
}

/** Normalizes accented letters, which have two encodings, and removes the dot that a lower-cased Turkish "İ" leaves. */
export function foldCase(text: string): string {
  return text.normalize('NFC').toLowerCase().replaceAll('i\u0307', 'i')
}

function isWordEdge(text: string, at: number): boolean {
  const neighbours = text.slice(Math.max(0, at - 1), at + 1)
  return at <= 0 || at >= text.length || neighbours.includes(' ') || UNSPACED_EDGE.test(neighbours)
}
