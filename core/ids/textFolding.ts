/** Marks are part of their word, as vowels are in Hindi; the selectors only colour an emoji. */
const NO_PART_OF_A_WORD = /(?:[^\p{L}\p{M}\p{N}]|\p{Variation_Selector})+/gu

/** The form in which names of people, places and things are stored for matching. */
export function normalizeEntityName(name: string): string {
  return collapseWhitespace(name.normalize('NFKD').replace(/\p{Diacritic}/gu, '')).toLowerCase()
}

/** Lower-case words parted by single spaces: case and punctuation don't count in a match. */
export function foldForMatch(text: string): string {
  return text.toLowerCase().replace(NO_PART_OF_A_WORD, ' ').trim()
}

export function containsWholeWords(text: string, words: string): boolean {
  const foldedWords = foldForMatch(words)
  return foldedWords !== '' && ` ${foldForMatch(text)} `.includes(` ${foldedWords} `)
}

export function collapseWhitespace(text: string): string {
  const trimmed = text.trim()
  // Lists fold thousands of texts, and nearly all of them are tidy.
  return /\s\s|[^\S ]/.test(trimmed) ? trimmed.replace(/\s+/g, ' ') : trimmed
}
