import { intAt } from '../at'
import { type Change, isAddition } from './changeList'
import {
  type CutText,
  endsLine,
  isBreakAt,
  isLineEnd,
  isLineStart,
  type LineBounds,
  startsWithBreak,
} from './cutText'

type LinedBase = { base: CutText; lines: LineBounds }

/** The base lines whose own words a side changed, by number. */
export function changedLines({ base, lines }: LinedBase, changes: readonly Change[]): Set<number> {
  const changed = new Set<number>()
  for (const change of changes) {
    for (let token = change.f; token < change.t; token++) {
      if (!isBreakAt(base, token)) changed.add(intAt(lines.number, token))
    }
    const isInLine = isAddition(change) && !addsWholeLines(base, change)
    if (isInLine) changed.add(intAt(lines.number, change.f))
  }
  return changed
}

/** An addition of whole lines leaves the lines around it as they are. */
export function addsWholeLines(base: CutText, change: Change): boolean {
  return addsLinesBefore(base, change) || addsLinesAfter(base, change)
}

export function addsLinesBefore(base: CutText, change: Change): boolean {
  return isAddition(change) && endsLine(change.put) && isLineStart(base, change.f)
}

export function addsLinesAfter(base: CutText, change: Change): boolean {
  return isAddition(change) && startsWithBreak(change.put) && isLineEnd(base, change.f)
}

/** The base lines that a change removes from their first token to their last. */
export function linesRemovedWhole({ base, lines }: LinedBase, { f, t }: Change): number[] {
  const removed: number[] = []
  let start = isLineStart(base, f) ? f : intAt(lines.to, f) + 1
  while (start < t && intAt(lines.to, start) <= t) {
    removed.push(intAt(lines.number, start))
    start = intAt(lines.to, start) + 1
  }
  return removed
}
