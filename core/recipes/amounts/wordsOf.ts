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
