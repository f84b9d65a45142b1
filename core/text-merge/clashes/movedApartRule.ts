import { at, intAt } from '../at'
import { type Change, isSameChange } from '../changes/changeList'
import { textBetween } from '../changes/cutText'
import { hasWord, itemTokensOf, linesIn } from '../changes/itemText'
import { listUnder } from '../listUnder'
import type { MergeTexts } from '../mergeTexts'

/**
 * Tells whether a line among some base tokens was put back elsewhere, but not by both sides alike.
 * Letting both removals pass would then leave the line twice or not at all.
 */
export function movedApartRule({ base, lines, ours, theirs }: MergeTexts) {
  const ourLines = linesWritten(ours)
  const theirLines = linesWritten(theirs)
  const answers = new Map<number, boolean>()

  const isMovedApart = (lineFrom: number) => {
    const known = answers.get(lineFrom)
    if (known !== undefined) return known
    const tokens = itemTokensOf(textBetween(base, lineFrom, intAt(lines.to, lineFrom)))
    const byUs = changesWriting(tokens, ourLines)
    const byThem = changesWriting(tokens, theirLines)
    const alike =
      byUs.length === byThem.length &&
      byUs.every((change, i) => isSameChange(change, at(byThem, i)))
    answers.set(lineFrom, !alike)
    return !alike
  }

  return (from: number, to: number): boolean => {
    let lineFrom = intAt(lines.from, from)
    do {
      if (isMovedApart(lineFrom)) return true
      lineFrom = intAt(lines.to, lineFrom) + 1
    } while (lineFrom < to)
    return false
  }
}

/** A line's words between single spaces, and the change that wrote it. */
type WrittenLine = { words: string; change: Change }

/** The lines that a side wrote, under each of their tokens. */
function linesWritten(changes: readonly Change[]): Map<string, WrittenLine[]> {
  const written = new Map<string, WrittenLine[]>()
  for (const change of changes) {
    for (const line of linesIn(change.put)) {
      const tokens = itemTokensOf(line)
      const entry = { words: ` ${tokens.join(' ')} `, change }
      for (const token of new Set(tokens)) listUnder(written, token, entry)
    }
  }
  return written
}

/** The changes that wrote these words in a row. */
function changesWriting(
  tokens: readonly string[],
  written: ReadonlyMap<string, WrittenLine[]>,
): Change[] {
  if (!tokens.some(hasWord)) return []
  const fewest = tokens
    .map((token) => written.get(token) ?? [])
    .reduce((a, b) => (b.length < a.length ? b : a))
  const words = ` ${tokens.join(' ')} `
  const holding = fewest.filter((line) => line.words.includes(words))
  return [...new Set(holding.map(({ change }) => change))]
}
