import { sharedIds } from '../../text-merge/diff/runDiff'
import { BudgetSpentError, workBudget } from '../../text-merge/diff/workBudget'
import { lineOrigins } from '../../text-merge/three-way/lineOrigins'
import { addToGroup } from '../../values/addToGroup'
import { type BlockAnchor, resolveBlockAnchor } from '../blockAnchor'
import { readBoxLine } from './boxLine'
import { linesOf, textLineAt } from './textLines'

/** Limits the comparison. Only very long notes that were completely rewritten need more. */
const MAX_COMPARISONS = 1_000_000

/**
 * Returns a function that finds the line of an anchor in `after`, even if the line was moved or
 * reworded since `before`. The result is the offset where the line starts: several offsets if
 * the line was split, none if it was deleted.
 */
export function anchoredLines(
  before: string,
  after: string,
): (anchor: BlockAnchor) => readonly number[] {
  const linesNow = before === after ? null : followLines(before, after)
  return (anchor) => {
    const earlierLine = linesNow && anchoredLine(before, anchor)
    if (linesNow && earlierLine !== null) return linesNow.get(earlierLine) ?? []
    const line = anchoredLine(after, anchor)
    return line === null ? [] : [line]
  }
}

function anchoredLine(text: string, anchor: BlockAnchor): number | null {
  const { start, end, state } = resolveBlockAnchor(text, anchor)
  if (state === 'drifted' || start === end) return null
  const line = textLineAt(text, start)
  return end <= line.end ? line.start : null
}

/** Maps the start of each earlier line to the starts of the lines it became. Null if comparing would take too long. */
function followLines(before: string, after: string): Map<number, number[]> | null {
  const earlier = wordedLines(before)
  const current = wordedLines(after)
  const keyOf = ({ key }: { key: string }) => key
  const [earlierIds, ids] = sharedIds(earlier.map(keyOf), current.map(keyOf))
  const linesNow = new Map<number, number[]>()
  try {
    const { originOf } = lineOrigins(
      { lines: earlier, ids: earlierIds },
      { lines: current, ids },
      workBudget(MAX_COMPARISONS),
    )
    for (const [index, { start }] of current.entries()) {
      const origin = earlier[originOf[index] ?? -1]
      if (origin) addToGroup(linesNow, origin.start, start)
    }
    matchDeletedDuplicates(earlier, linesNow)
    return linesNow
  } catch (error) {
    if (error instanceof BudgetSpentError) return null
    throw error
  }
}

/**
 * If one of two identical neighbouring lines was deleted, nobody can tell which, so the remaining line counts as both.
 */
function matchDeletedDuplicates(
  lines: readonly { start: number; key: string }[],
  linesNow: Map<number, number[]>,
) {
  for (const [index, { start, key }] of lines.entries()) {
    if (linesNow.has(start)) continue
    const neighbours = [lines[index - 1], lines[index + 1]]
    const duplicate = neighbours.find((line) => line?.key === key && linesNow.has(line.start))
    if (duplicate) linesNow.set(start, linesNow.get(duplicate.start) ?? [])
  }
}

/** Ticking or indenting a line doesn't change its key. */
function wordedLines(text: string) {
  return linesOf(text).flatMap((line) => {
    const words = line.text.trim()
    if (words === '') return []
    const boxLine = readBoxLine(line)
    const key = boxLine ? `[ ] ${boxLine.words}` : words
    return [{ start: line.start, text: words, key }]
  })
}
