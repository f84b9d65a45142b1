/*
 * Compares how often each base line stands in the four texts and reports a merge whose count
 * leaves the range that the changes of both sides allow. Lines are first counted by key. Those
 * without a word, letter or digit are then counted again through the lines grown from them,
 * because typing into such a line changes its key.
 */
import {
  hasWord,
  itemTokensOf,
  lineCounts,
  linesIn,
  marksOf,
  typedIntoTokens,
} from '../changes/itemText'
import { listUnder } from '../listUnder'

type LineCheck = {
  base: string
  current: string
  wanted: string
  merged: string
  /** Whether anything was kept beside, so that the merge may lack what the wanted text added. */
  keptAny: boolean
}

/** Whether a merged text holds a line of the base too often or too seldom. */
export function linesWrong({ base, current, wanted, merged, keptAny }: LineCheck): boolean {
  const texts = [base, current, wanted, merged]
  const counts = texts.map(lineCounts)
  const isWrong = ([b = 0, c = 0, w = 0, m = 0]: number[], checksMost: boolean) => {
    const ours = c - b
    const theirs = w - b
    const least = keptAny
      ? c + Math.min(theirs, 0)
      : c + theirs - Math.min(Math.max(ours, 0), Math.max(theirs, 0))
    // With 1 in the base and 2 on both sides, the merge may hold 2 or 3, as the growth may be
    // shared or separate.
    const most = c + Math.max(theirs, 0)
    return m < least || (checksMost && m > most)
  }

  const baseKeys = [...(counts[0]?.keys() ?? [])]
  const countsOf = (key: string) => counts.map((side) => side.get(key) ?? 0)
  if (baseKeys.some((key) => isWrong(countsOf(key), true))) return true

  const wordless = baseKeys.filter((key) => !hasWord(key) && !/[\p{L}\p{N}]/u.test(key))
  if (wordless.length === 0) return false
  const byMarks = texts.map(groupByMarks)
  return wordless.some((key) => {
    const tokens = itemTokensOf(key)
    const grown = byMarks.map((lines) => {
      const alike = lines.get(marksOf(tokens)) ?? []
      return alike.filter((line) => typedIntoTokens(tokens, line)).length
    })
    // Once the current text has no such line, the upper limit is 0 or the wanted growth, so it is
    // not checked.
    return isWrong(grown, grown[1] !== 0)
  })
}

function groupByMarks(text: string): Map<string, string[][]> {
  const groups = new Map<string, string[][]>()
  for (const line of linesIn(text)) {
    const tokens = itemTokensOf(line)
    if (tokens.length > 0) listUnder(groups, marksOf(tokens), tokens)
  }
  return groups
}
