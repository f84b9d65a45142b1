import { compareTexts } from '../values/compareTexts'

/** A word in the library, and how many notes or names contain it. */
export type KnownWord = { word: string; count: number }

/** For short words the limit is low, because many of them are similar. */
export function maxWrongLetters(word: string): number {
  if (word.length < 4) return 0
  return word.length < 7 ? 1 : 2
}

/** Longer texts aren't words, and comparing them takes quadratic time. */
const MAX_WORD_LENGTH = 100

/** Null if no known word is similar. */
export function correctedWord(typed: string, known: readonly KnownWord[]): string | null {
  const maxWrong = maxWrongLetters(typed)
  const [best] = known
    .map((one) => ({ ...one, wrong: wrongLetters(typed, one.word, maxWrong) }))
    .filter(({ wrong }) => wrong <= maxWrong)
    .sort((a, b) => a.wrong - b.wrong || b.count - a.count || compareTexts(a.word, b.word))
  return best?.word ?? null
}

/** How many letters were left out, added, mistaken, or swapped with their neighbour. Not exact above `max`. */
function wrongLetters(typed: string, meant: string, max: number): number {
  if (typed.length > MAX_WORD_LENGTH || Math.abs(typed.length - meant.length) > max) return max + 1
  let beforeLast: number[] = []
  let last = Array.from({ length: meant.length + 1 }, (_, index) => index)
  for (let row = 1; row <= typed.length; row++) {
    const current = [row]
    for (let column = 1; column <= meant.length; column++) {
      const isSame = typed[row - 1] === meant[column - 1]
      const isSwapped =
        row > 1 &&
        column > 1 &&
        typed[row - 1] === meant[column - 2] &&
        typed[row - 2] === meant[column - 1]
      current.push(
        Math.min(
          (current[column - 1] ?? 0) + 1,
          (last[column] ?? 0) + 1,
          (last[column - 1] ?? 0) + (isSame ? 0 : 1),
          isSwapped ? (beforeLast[column - 2] ?? 0) + 1 : Number.POSITIVE_INFINITY,
        ),
      )
    }
    if (Math.min(...current) > max) return max + 1
    beforeLast = last
    last = current
  }
  return last.at(-1) ?? 0
}

export function didYouMeanLabel(query: string): string {
  return `Did you mean "${query}"?`
}
