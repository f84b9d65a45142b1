import { wordsIn } from './likeness'
import type { MergedLines } from './mergeLines'
import type { ThreeTexts } from './mergeWords'

/**
 * The last check of a merge: whether a word that someone typed stands nowhere in what came out.
 * The steps before are made so that it never happens, but they are many, and notes are for years.
 */
export function losesWords(
  { base, ours, theirs }: ThreeTexts,
  { text, setAside }: Pick<MergedLines, 'text' | 'setAside'>,
): boolean {
  const baseLines = new Set(linesOf(base))
  // Words that are new to the note can only stand in lines that are new.
  const wordsOfNewLines = (texts: readonly string[]) =>
    new Set(texts.flatMap(linesOf).flatMap((line) => (baseLines.has(line) ? [] : wordsIn(line))))
  const kept = wordsOfNewLines([text, ...setAside])
  const missing = [...wordsOfNewLines([ours, theirs])].filter((word) => !kept.has(word))
  if (missing.length === 0) return false
  const known = new Set(wordsIn(base))
  // Lists are counted anew.
  return missing.some((word) => !known.has(word) && !/^\d+$/.test(word))
}

function linesOf(text: string): string[] {
  return text.split(/[\r\n]+/)
}
