import { intAt } from './at'
import { type Change, isAddition } from './changeList'
import {
  type CutText,
  endsLine,
  isBreakAt,
  isLineEnd,
  isLineStart,
  startsWithBreak,
} from './cutText'
import type { MergeTexts } from './mergeTexts'

/** For every token index, the base line it stands in. */
export function lineNumbersOf(base: CutText): Int32Array {
  const numbers = new Int32Array(base.tokens.length + 1)
  base.tokens.forEach((_, index) => {
    numbers[index + 1] = intAt(numbers, index) + Number(isBreakAt(base, index))
  })
  return numbers
}

/** An addition of whole lines leaves the lines around it as they are. */
export function addsLinesBefore(base: CutText, change: Change): boolean {
  return isAddition(change) && endsLine(change.put) && isLineStart(base, change.f)
}

export function addsWholeLines(base: CutText, change: Change): boolean {
  return addsLinesBefore(base, change) || addsLinesAfter(base, change)
}

export function addsLinesAfter(base: CutText, change: Change): boolean {
  return isAddition(change) && startsWithBreak(change.put) && isLineEnd(base, change.f)
}

/** The base lines whose own words a side changed, by number. */
export function changedLines(
  base: CutText,
  lineNumbers: Int32Array,
  changes: readonly Change[],
): Set<number> {
  const changed = new Set<number>()
  for (const change of changes) {
    for (let token = change.f; token < change.t; token++) {
      if (!isBreakAt(base, token)) changed.add(intAt(lineNumbers, token))
    }
    if (isAddition(change) && !addsWholeLines(base, change))
      changed.add(intAt(lineNumbers, change.f))
  }
  return changed
}

/** The base lines that a change removes from their first token to their last. */
export function linesRemovedWhole(
  { base, lines }: Pick<MergeTexts, 'base' | 'lines'>,
  lineNumbers: Int32Array,
  { f, t }: Change,
): number[] {
  const removed: number[] = []
  let start = isLineStart(base, f) ? f : intAt(lines.to, f) + 1
  while (start < t && intAt(lines.to, start) <= t) {
    removed.push(intAt(lineNumbers, start))
    start = intAt(lines.to, start) + 1
  }
  return removed
}
