const ONLY_ASCII = /^[\0-\x7f]*$/
const LATIN = /\p{Script=Latin}/u
/** The index knows no signs either: "Joe’s" is "Joe's", and "Bar-Bistro" is "Bar Bistro". */
const SIGN = /[^\p{L}\p{M}\p{N}]/gu

/**
 * Letters whose signs many people leave out when they type, though for the index they are letters of
 * their own: it knows only the accents of Latin ones.
 */
const WITH_SIGNS = {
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

/** Each of those letters with the plain one, in lower case. The index gets its texts without them. */
export const PLAIN_LETTERS: ReadonlyMap<string, string> = new Map(
  Object.entries(WITH_SIGNS).flatMap(([plain, letters]) =>
    [...letters].map((letter) => [letter, plain] as const),
  ),
)

/** A text has few letters, and each of them many times. */
const folds = new Map<string, string>()

/** Without case and accents, signs as spaces. `foldedOffsets` tells where its letters were. */
export function foldLetters(text: string): string {
  if (ONLY_ASCII.test(text)) return text.toLowerCase().replace(SIGN, ' ')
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

/** For each offset in the folded text, and for its end, the one in the text itself. */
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
  if (letter.search(SIGN) === 0) return ' '.repeat(letter.length)
  // Elsewhere the signs tell letters apart, as in "й" and "が".
  const bare = LATIN.test(letter) ? letter.normalize('NFD').replace(/\p{M}/gu, '') : letter
  const folded = bare.toLowerCase()
  return PLAIN_LETTERS.get(folded) ?? folded.slice(0, letter.length)
}
