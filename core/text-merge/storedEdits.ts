import { canonicalMarkdown } from '../note-text/reader'
import { diffToEdits, refineEdits } from './diffToEdits'
import type { LineUp, TextRange } from './line-up/lineUpShape'
import { lineUp } from './lineUp'
import { applyTextEdits, snapToCodePoints, type TextEdit } from './textEdits'

type StoredEditOptions = {
  /** The caret's offset in the wanted text. */
  caret?: number
  /** If false, the first attempt is used without checking the result. */
  verify?: boolean
}

const MAX_BLOCK_GROWTH = 4

/**
 * Returns edits to `stored` after which its canonical text (the note parsed and written again)
 * equals `wanted`. Nothing uses this yet.
 */
export function storedEditsForChange(
  stored: string,
  wanted: string,
  options?: StoredEditOptions,
): TextEdit[] {
  return storedEditsThrough(lineUp(stored), wanted, options)
}

/**
 * Like `storedEditsForChange`, for texts that are already lined up. Tries small edits first. If
 * they don't lead to the wanted text, the next attempt rewrites larger ranges.
 */
export function storedEditsThrough(
  texts: LineUp,
  wanted: string,
  { caret, verify = true }: StoredEditOptions = {},
): TextEdit[] {
  const edits = diffToEdits(texts.canonical, wanted, { caret, join: false })
  if (edits.length === 0 || texts.identical) return edits

  const rewrite = (ranges: readonly TextRange[]) =>
    ranges.flatMap((range) => rewriteRange(texts, edits, range))
  const readsRight = (attempt: TextEdit[]) =>
    canonicalMarkdown(applyTextEdits(texts.stored, attempt)) === wanted

  const carried = edits.map((edit) => ({ edit, fine: texts.mapFine(edit) }))
  const inexact = carried.filter(({ fine }) => fine === null).map(({ edit }) => texts.widen(edit))
  const inexactRanges = mergeRanges(inexact)
  const exact = carried.flatMap(({ edit, fine }) =>
    fine === null || inexactRanges.some((range) => touches(edit, range))
      ? []
      : [{ ...fine, insert: texts.finishInsert(fine.insert) }],
  )
  const first = sortAndSnap(texts.stored, [...rewrite(inexactRanges), ...exact])
  if (!verify || readsRight(first)) return first

  const wide = mergeRanges(edits.map((edit) => texts.widen(edit)))
  for (let level = 0; level <= MAX_BLOCK_GROWTH; level++) {
    const grown = wide.map(({ from, to }) => texts.growBlocks(from, to, level))
    const attempt = sortAndSnap(texts.stored, rewrite(mergeRanges(grown)))
    if (readsRight(attempt)) return attempt
  }
  const whole = { from: 0, to: texts.stored.length, insert: texts.finishInsert(wanted) }
  return sortAndSnap(texts.stored, refineEdits(texts.stored, [whole]))
}

function rewriteRange(texts: LineUp, edits: readonly TextEdit[], range: TextRange): TextEdit[] {
  const rewritten = {
    from: texts.toStored(range.from, 'start'),
    to: texts.toStored(range.to, 'end'),
    insert: texts.finishInsert(spliceAfter(texts.canonical, edits, range)),
  }
  return refineEdits(texts.stored, [rewritten])
}

/** The text of a range after applying the edits that overlap or touch it. */
function spliceAfter(text: string, edits: readonly TextEdit[], range: TextRange): string {
  let result = ''
  let position = range.from
  for (const edit of edits.filter((edit) => touches(edit, range))) {
    result += text.slice(position, edit.from) + edit.insert
    position = edit.to
  }
  return result + text.slice(position, range.to)
}

function touches(edit: TextEdit, { from, to }: TextRange): boolean {
  return edit.to >= from && edit.from <= to
}

/** Expects the ranges in order. */
function mergeRanges(ranges: readonly TextRange[]): TextRange[] {
  const merged: TextRange[] = []
  for (const { from, to } of ranges) {
    const last = merged.at(-1)
    if (last && from <= last.to) last.to = Math.max(last.to, to)
    else merged.push({ from, to })
  }
  return merged
}

function sortAndSnap(stored: string, edits: readonly TextEdit[]): TextEdit[] {
  return snapToCodePoints(
    stored,
    edits.toSorted((a, b) => a.from - b.from || a.to - b.to),
  )
}
