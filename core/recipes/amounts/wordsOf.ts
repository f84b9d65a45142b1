import { foldLetters } from '../../search/foldLetters'

/** Undefined until first used, null if the platform has no segmenter. */
let segmenter: Intl.Segmenter | null | undefined

/**
 * Splits a text into lower-case words without accents and apostrophes. Without a segmenter, Chinese
 * words aren't separated.
 */
export function wordsOf(text: string): string[] {
  const plain = foldLetters(text.normalize('NFKC').replace(/['’]/g, ''))
  segmenter ??= 'Segmenter' in Intl ? new Intl.Segmenter(undefined, { granularity: 'word' }) : null
  if (!segmenter) return plain.match(/[\p{L}\p{N}\p{M}]+/gu) ?? []
  return Array.from(segmenter.segment(plain))
    .filter(({ isWordLike }) => isWordLike)
    .map(({ segment }) => segment)
}
