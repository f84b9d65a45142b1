const ONLY_ASCII = /^[\0-\x7f]*$/
/** In other scripts, marks make different letters, as in "й" and "が". */
const WITH_ACCENTS = /[\p{Script=Latin}\p{Script=Greek}]/u
/**
 * Marks that textbooks add and keyboards leave out: the stress of a Russian word, and the vowels of Hebrew and Arabic.
 */
const OPTIONAL_MARKS = /[\u0301\u0591-\u05c7\u064b-\u065f\u0670]/
/** The full-text index ignores punctuation: "Joe’s" equals "Joe's", and "Bar-Bistro" equals "Bar Bistro". */
const PUNCTUATION = /[^\p{L}\p{M}\p{N}]/gu

/**
 * Letters that many people type in a plain form, such as "o" for "ø". The full-text index would treat the two as
 * different letters, so it gets the plain form.
 */
const VARIANTS = {
  ae: 'æ',
  oe: 'œ',
  ss: 'ßẞ',
  d: 'đð',
  i: 'ı',
  l: 'ł',
  o: 'ø',
  е: 'ё',
  α: 'ά',
  ε: 'έ',
  η: 'ή',
  ι: 'ίϊΐ',
  ο: 'ό',
  σ: 'ς',
  υ: 'ύϋΰ',
  ω: 'ώ',
  ا: 'آأإ',
}

export const PLAIN_LETTERS: ReadonlyMap<string, string> = new Map(
  Object.entries(VARIANTS).flatMap(([plain, letters]) =>
    [...letters].map((letter) => [letter, plain] as const),
  ),
)

/** Text copied from a PDF can contain these letters. The full-text index keeps them. */
const LIGATURES = { ffi: 'ﬃ', ffl: 'ﬄ', ff: 'ﬀ', fi: 'ﬁ', fl: 'ﬂ' }

const LETTERS_OF_LIGATURES: ReadonlyMap<string, string> = new Map(
  Object.entries(LIGATURES).map(([letters, ligature]) => [ligature, letters]),
)

/** How a word is spelled in some PDFs: "oﬃce" for "office". */
export function withLigatures(word: string): string {
  return Object.entries(LIGATURES).reduce(
    (spelling, [letters, ligature]) => spelling.replaceAll(letters, ligature),
    word,
  )
}

/** Ancient Greek has a hundred letters with accents, such as "ἄ". The full-text index keeps them. */
const ANCIENT_GREEK = Array.from({ length: 0x100 }, (_, index) =>
  String.fromCharCode(0x1f00 + index),
)

/** A pattern for SQLite's GLOB: "[αἀἁ…]" for "α". */
export function withGreekAccents(word: string): string {
  return word.replace(/[αεηιορυω]/g, (plain) => {
    const accented = ANCIENT_GREEK.filter((letter) => foldLetters(letter) === plain)
    return `[${plain}${accented.join('')}]`
  })
}

/** The zeros of Arabic, Persian, Hindi and Thai, and the wide one of Japanese keyboards. The other digits follow them. */
const ZEROS = [...'٠۰०๐０']
/** The digits from 0 to 9 in other scripts, and the small ones of "H₂O" and "m²". */
const OTHER_DIGITS = [
  ...ZEROS.map((zero) => Array.from({ length: 10 }, (_, digit) => digitAfter(zero, digit))),
  [...'₀₁₂₃₄₅₆₇₈₉'],
  [...'⁰¹²³⁴⁵⁶⁷⁸⁹'],
]
const DIGITS: ReadonlyMap<string, string> = new Map(
  OTHER_DIGITS.flatMap((digits) => digits.map((letter, digit) => [letter, `${digit}`] as const)),
)

function digitAfter(zero: string, digit: number): string {
  return String.fromCharCode(zero.charCodeAt(0) + digit)
}

/** "١٥" and "１５" for "15", and "h₂o" for "h2o". The full-text index keeps these digits. */
export function withOtherDigits(word: string): string[] {
  if (!/\d/.test(word)) return []
  return OTHER_DIGITS.map((digits) =>
    word.replace(/\d/g, (digit) => digits[Number(digit)] ?? digit),
  )
}

/** Japanese keyboards can write "ＴＶ１" for "TV1". */
const WIDE_OFFSET = 0xfee0
const WIDE = /[０-９Ａ-Ｚａ-ｚ]/g

export function withWideLetters(text: string): string {
  return text.replace(/[0-9A-Za-z]/g, (letter) =>
    String.fromCharCode(letter.charCodeAt(0) + WIDE_OFFSET),
  )
}

export function withoutWideLetters(text: string): string {
  return text.replace(WIDE, (letter) => String.fromCharCode(letter.charCodeAt(0) - WIDE_OFFSET))
}

/** A cache, because a text repeats the same few letters. */
const folds = new Map<string, string>()

/**
 * Removes case and most accents, and replaces punctuation with spaces. `foldedOffsets` maps back to the original text.
 */
export function foldLetters(text: string): string {
  if (ONLY_ASCII.test(text)) return text.toLowerCase().replace(PUNCTUATION, ' ')
  let folded = ''
  for (const letter of text) {
    let fold = folds.get(letter)
    if (fold === undefined) {
      fold = foldLetter(letter)
      folds.set(letter, fold)
    }
    folded += fold
  }
  return folded
}

/** Whether `foldedOffsets` would return every offset unchanged. */
export function keepsOffsets(text: string, folded: string): boolean {
  return folded.length === text.length && !OPTIONAL_MARKS.test(text)
}

/** For each offset in the folded text, including its end, the offset in the original. */
export function foldedOffsets(text: string): number[] {
  const offsets: number[] = []
  let at = 0
  for (const letter of text) {
    const { length } = foldLetters(letter)
    for (let index = 0; index < length; index++) {
      offsets.push(length === letter.length ? at + index : at)
    }
    at += letter.length
  }
  return [...offsets, at]
}

function foldLetter(letter: string): string {
  if (letter.search(PUNCTUATION) === 0) return ' '.repeat(letter.length)
  if (OPTIONAL_MARKS.test(letter)) return ''
  const bare = WITH_ACCENTS.test(letter) ? letter.normalize('NFD').replace(/\p{M}/gu, '') : letter
  const folded = withoutWideLetters(bare).toLowerCase()
  const plain = PLAIN_LETTERS.get(folded) ?? LETTERS_OF_LIGATURES.get(folded) ?? DIGITS.get(folded)
  return plain ?? folded.slice(0, letter.length)
}
