const ONLY_ASCII = /^[\0-\x7f]*$/
/** The index knows no signs either: "Joe’s" is "Joe's", and "Bar-Bistro" is "Bar Bistro". */
const SIGN = /[^\p{L}\p{M}\p{N}]/gu

/** A text has few letters, and each of them many times. */
const folds = new Map<string, string>()

/** Without case and accents, signs as spaces, and with every letter still at its place. */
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

function foldLetter(letter: string): string {
  if (letter.search(SIGN) === 0) return ' '.repeat(letter.length)
  const bare = letter.normalize('NFD').replace(/\p{M}/gu, '') || letter
  const folded = bare.toLowerCase()
  // "ß" and the letters of Korean would become longer.
  return folded.length === letter.length ? folded : letter.toLowerCase().slice(0, letter.length)
}
