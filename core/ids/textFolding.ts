/** The form in which names of people, places and things are stored for matching. */
export function normalizeEntityName(name: string): string {
  return collapseWhitespace(name.normalize('NFKD').replace(/\p{Diacritic}/gu, '')).toLowerCase()
}

/** Lower-case words parted by single spaces: case and punctuation don't count in a match. */
export function foldForMatch(text: string): string {
  return text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()
}

export function containsWholeWords(text: string, words: string): boolean {
  const foldedWords = foldForMatch(words)
  return foldedWords !== '' && ` ${foldForMatch(text)} `.includes(` ${foldedWords} `)
}

export function collapseWhitespace(text: string): string {
  return text.replace(/\s+/g, ' ').trim()
}
