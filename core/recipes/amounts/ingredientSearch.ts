/** Undefined until it is needed, null where the platform has none. */
let segmenter: Intl.Segmenter | null | undefined

/** The words of a text in lower case, also in scripts without spaces where the platform knows them. */
export function wordsOf(text: string): string[] {
  const plain = text.normalize('NFKC').toLocaleLowerCase()
  segmenter ??= 'Segmenter' in Intl ? new Intl.Segmenter(undefined, { granularity: 'word' }) : null
  if (!segmenter) return plain.match(/[\p{L}\p{N}\p{M}]+/gu) ?? []
  return Array.from(segmenter.segment(plain))
    .filter(({ isWordLike }) => isWordLike)
    .map(({ segment }) => segment)
}

/** Whether two lower-case words are one, in the singular or the plural. */
export function sameWord(a: string, b: string): boolean {
  if (a === b) return true
  const [shorter, longer] = a.length <= b.length ? [a, b] : [b, a]
  return shorter.length >= 3 && (longer === `${shorter}s` || longer === `${shorter}es`)
}

/** Whether the query's words stand in the text side by side: "pea" isn't in "peanut butter". */
export function textHasWholeWords(text: string, query: string): boolean {
  return hasWords(wordsOf(text), wordsOf(query))
}

function hasWords(words: readonly string[], wanted: readonly string[]): boolean {
  if (wanted.length === 0) return false
  return words.some((_, start) =>
    wanted.every((word, index) => sameWord(word, words[start + index] ?? '')),
  )
}
