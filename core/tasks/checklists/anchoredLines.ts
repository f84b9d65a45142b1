import { sharedIds } from '../../text-merge/diff/runDiff'
import { BudgetSpentError, workBudget } from '../../text-merge/diff/workBudget'
import { lineOrigins } from '../../text-merge/three-way/lineOrigins'
import { listUnder } from '../../values/listUnder'
import { type BlockAnchor, resolveBlockAnchor } from '../blockAnchor'
import { readBoxLine } from './boxLine'
import { linesOf, textLineAt } from './textLines'

/** More than a note of some hundred pages takes when all of it changes. */
const MAX_COMPARISONS = 1_000_000

/**
 * On which lines of a changed text anchored words stand now, by where these start: those that
 * became of the line that they stood on, whatever it says now and wherever it went.
 */
export function anchoredLines(
  before: string,
  after: string,
): (anchor: BlockAnchor) => readonly number[] {
  const heirs = before === after ? null : heirsOfLines(before, after)
  return (anchor) => {
    const earlierLine = heirs && anchoredLine(before, anchor)
    if (heirs && earlierLine !== null) return heirs.get(earlierLine) ?? []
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

/** Null when the texts are too long and too different to tell. */
function heirsOfLines(before: string, after: string): Map<number, number[]> | null {
  const earlier = wordedLines(before)
  const current = wordedLines(after)
  const keyOf = ({ key }: { key: string }) => key
  const [earlierIds, ids] = sharedIds(earlier.map(keyOf), current.map(keyOf))
  const heirs = new Map<number, number[]>()
  try {
    const { originOf } = lineOrigins(
      { lines: earlier, ids: earlierIds },
      { lines: current, ids },
      workBudget(MAX_COMPARISONS),
    )
    for (const [index, { start }] of current.entries()) {
      const origin = earlier[originOf[index] ?? -1]
      if (origin) listUnder(heirs, origin.start, start)
    }
    shareAmongTwins(earlier, heirs)
    return heirs
  } catch (error) {
    if (error instanceof BudgetSpentError) return null
    throw error
  }
}

/** Nobody can tell which of two equal neighbours was deleted: what is left may be either. */
function shareAmongTwins(
  lines: readonly { start: number; key: string }[],
  heirs: Map<number, number[]>,
) {
  for (const [index, { start, key }] of lines.entries()) {
    if (heirs.has(start)) continue
    const neighbours = [lines[index - 1], lines[index + 1]]
    const twin = neighbours.find((line) => line?.key === key && heirs.has(line.start))
    if (twin) heirs.set(start, heirs.get(twin.start) ?? [])
  }
}

/** A tick or another indent makes no other line. */
function wordedLines(text: string) {
  return linesOf(text).flatMap((line) => {
    const words = line.text.trim()
    if (words === '') return []
    const boxLine = readBoxLine(line)
    const key = boxLine ? `[ ] ${boxLine.words}` : words
    return [{ start: line.start, text: words, key }]
  })
}
