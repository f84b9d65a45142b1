// People write amounts with and without a space: "500 mg" and "500mg". A search for one also finds the other.

const WITH_UNIT = /^([\p{N} ]*\p{N})(\p{L}+)$/u
const NUMBER = /^\p{N}[\p{N}.,]*$/u
const UNIT = /^\p{L}+$/u

/** "500 mg" for "500mg", in folded text. Null for other words. */
export function splitAmount(word: string): string | null {
  return WITH_UNIT.test(word) ? word.replace(WITH_UNIT, '$1 $2') : null
}

/** Joins each number with the word behind it: "500mg" for "500" and "mg". */
export function joinAmounts(words: readonly string[]): string[] {
  const joined: string[] = []
  for (const word of words) {
    const before = joined.at(-1)
    if (before && NUMBER.test(before) && UNIT.test(word)) joined.splice(-1, 1, before + word)
    else joined.push(word)
  }
  return joined
}
