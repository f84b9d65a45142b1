import { at, intAt } from '../at'
import { addsWholeLines } from '../changes/changedLines'
import { type Change, isRenumbering } from '../changes/changeList'
import { isWordAt } from '../changes/itemText'
import { LineItems } from '../changes/lineItems'
import { listUnder } from '../listUnder'
import type { MergeTexts } from '../mergeTexts'

/**
 * Groups the changes of both sides in a base line that now holds another item, because one side
 * moved its own item elsewhere. A tick or words for that item would land on the wrong one. The
 * wanted text's changes are numbered after the current text's.
 */
export function clashesInMovedLines(texts: MergeTexts): number[][] {
  const { base, current, wanted, ours, theirs } = texts
  const baseLines = new LineItems(base.text)
  const us = { lines: new LineItems(current), changes: ours, byLine: changesByLine(texts, ours) }
  const them = {
    lines: new LineItems(wanted),
    changes: theirs,
    byLine: changesByLine(texts, theirs),
  }
  const isMoved = (line: number, { lines, changes, byLine }: typeof us) => {
    const tokens = baseLines.tokensOf(line)
    const isReplaced = byLine.get(line)?.some((i) => replacesWords(texts, at(changes, i), line))
    const countIn = (side: LineItems) => side.linesGrownFrom(tokens).length
    return isReplaced && countIn(lines) >= countIn(baseLines)
  }
  return [...us.byLine].flatMap(([line, ourIndices]) => {
    const theirIndices = them.byLine.get(line)
    if (!theirIndices || !(isMoved(line, us) || isMoved(line, them))) return []
    return [[...ourIndices, ...theirIndices.map((index) => ours.length + index)]]
  })
}

/** The changes in each base line, but for new numbers and whole lines added beside it. */
function changesByLine({ base, lines }: MergeTexts, changes: Change[]): Map<number, number[]> {
  const byLine = new Map<number, number[]>()
  changes.forEach((change, index) => {
    if (addsWholeLines(base, change) || isRenumbering(change, base)) return
    const last = intAt(lines.number, Math.max(change.f, change.t - 1))
    for (let line = intAt(lines.number, change.f); line <= last; line++) {
      listUnder(byLine, line, index)
    }
  })
  return byLine
}

function replacesWords({ base, lines }: MergeTexts, { f, t }: Change, line: number): boolean {
  for (let token = f; token < t; token++) {
    if (intAt(lines.number, token) === line && isWordAt(base.keys, token)) return true
  }
  return false
}
