import { intAt } from '../at'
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
  const us = { lines: new LineItems(current), ...changedLines(texts, ours) }
  const them = { lines: new LineItems(wanted), ...changedLines(texts, theirs) }
  const isMoved = (line: number, { lines, rewritten }: typeof us) => {
    const tokens = baseLines.tokensOf(line)
    const countIn = (side: LineItems) => side.linesGrownFrom(tokens).length
    return rewritten.has(line) && countIn(lines) >= countIn(baseLines)
  }
  return [...us.byLine].flatMap(([line, ourIndices]) => {
    const theirIndices = them.byLine.get(line)
    if (!theirIndices || !(isMoved(line, us) || isMoved(line, them))) return []
    return [[...ourIndices, ...theirIndices.map((index) => ours.length + index)]]
  })
}

/** The changes in each base line, and the lines of which they replace words. */
function changedLines({ base, lines }: MergeTexts, changes: Change[]) {
  const byLine = new Map<number, number[]>()
  const rewritten = new Set<number>()
  changes.forEach((change, index) => {
    // New numbers and whole lines beside a line leave it the item that it was.
    if (addsWholeLines(base, change) || isRenumbering(change, base)) return
    const last = intAt(lines.number, Math.max(change.f, change.t - 1))
    for (let line = intAt(lines.number, change.f); line <= last; line++) {
      listUnder(byLine, line, index)
    }
    for (let token = change.f; token < change.t; token++) {
      if (isWordAt(base.keys, token)) rewritten.add(intAt(lines.number, token))
    }
  })
  return { byLine, rewritten }
}
