import { wordsIn } from './likeness'
import { unticked } from './mergeLead'
import type { MergedLines } from './mergeLines'
import type { ThreeTexts } from './mergeWords'

/**
 * The last check of a merge: whether a word that somebody typed is missing from the result. The previous steps should
 * never lose words, but they are complex, and people keep their notes for years.
 */
export function losesWords(
  { base, ours, theirs }: ThreeTexts,
  { text, setAside }: Pick<MergedLines, 'text' | 'setAside'>,
): boolean {
  const baseLines = new Set(linesOf(base))
  // Only changed or added lines can contain new words.
  const wordsOfNewLines = (texts: readonly string[]) =>
    new Set(
      texts
        .flatMap(linesOf)
        .flatMap((line) => (baseLines.has(line) ? [] : wordsIn(unticked(line)))),
    )
  const kept = wordsOfNewLines([text, ...setAside])
  const missing = [...wordsOfNewLines([ours, theirs])].filter((word) => !kept.has(word))
  if (missing.length === 0) return false
  const baseWords = new Set(wordsIn(base))
  // Numbers are ignored, because merged lists are renumbered.
  return missing.some((word) => !baseWords.has(word) && !/^\d+$/.test(word))
}

function linesOf(text: string): string[] {
  return text.split(/[\r\n]+/)
}
