import { intAt } from '../at'
import { addsLinesAfter, addsLinesBefore, linesRemovedWhole } from '../changes/changedLines'
import type { Change } from '../changes/changeList'
import type { LineItems } from '../changes/lineItems'
import type { MergeTexts } from '../mergeTexts'

/** Where a change of the wanted text stands in the base, and the lines it wrote. */
export type ChangePlace = {
  /** The base lines it touches, `to` excluded. None, when it adds whole lines before `from`. */
  from: number
  to: number
  wantedLines: number[]
}

export function baseLinesOf({ from, to }: ChangePlace): number[] {
  return Array.from({ length: to - from }, (_, i) => from + i)
}

/** The place of a change, or null when it wrote nothing. */
export function changePlace(
  { base, lines }: Pick<MergeTexts, 'base' | 'lines'>,
  wanted: LineItems,
  change: Change,
): ChangePlace | null {
  const removesLines = linesRemovedWhole({ base, lines }, change).length > 0
  const wantedLines = linesWritten(change, wanted, removesLines)
  if (wantedLines.length === 0) return null
  const from = intAt(lines.number, change.f)
  if (addsLinesBefore(base, change)) return { from, to: from, wantedLines }
  if (addsLinesAfter(base, change)) return { from: from + 1, to: from + 1, wantedLines }
  const last = intAt(lines.number, Math.max(change.f, change.t - 1))
  return { from, to: last + 1, wantedLines }
}

function linesWritten(change: Change, wanted: LineItems, removesLines: boolean): number[] {
  const { f, t, put, at: offset } = change
  const isWorded = (line: number) => !wanted.isBlank(line)
  const firstWord = put.search(/\S/)
  if (firstWord < 0) {
    // What is left of a line that only lost words counts as written by the change.
    return f === t || removesLines ? [] : [wanted.lineAt(offset)].filter(isWorded)
  }
  const first = wanted.lineAt(offset + firstWord)
  const last = wanted.lineAt(offset + put.trimEnd().length - 1)
  return Array.from({ length: last - first + 1 }, (_, i) => first + i).filter(isWorded)
}
