/*
 * Finds stretches of a merged body that the base, current and wanted texts cannot explain. Unknown
 * words and unknown values are looked for first; repeated words are looked for only if neither
 * turned up and something was kept from both sides or from the other one. Words are compared by
 * key, values by their exact text, and the results are offsets into the body.
 */
import { intAt } from '../at'
import {
  type CutText,
  cut,
  endsLine,
  isWordPiece,
  startsWithWord,
  valuesIn,
} from '../changes/cutText'

/** Offsets in a merged text. */
type BodyStretch = { from: number; to: number }

export type SideTexts = { base: CutText; current: CutText; wanted: CutText }

type Merged = { body: string; keptBoth: number; keptOther: number }

/** Words of a merged text that neither side can have meant. */
export function wrongWords({ body, keptBoth, keptOther }: Merged, texts: SideTexts): BodyStretch[] {
  if (body === texts.current.text) return []
  const merged = cut(body)
  // Values follow the words, so the stretches are not sorted by position.
  const unknown = [...unknownWords(merged, texts), ...unknownValues(body, texts)]
  return unknown.length > 0 || keptBoth + keptOther === 0 ? unknown : doubledWords(merged, texts)
}

/** Words that none of the texts hold: two changes grew together. */
function unknownWords(merged: CutText, { base, current, wanted }: SideTexts): BodyStretch[] {
  const known = new Set([base, current, wanted].flatMap((side) => side.keys))
  return stretchesWhere(merged, (key) => startsWithWord(key) && !endsLine(key) && !known.has(key))
}

/** 10:30 that became 11:30 here and 10:45 there must not end as 11:45. */
function unknownValues(body: string, { base, current, wanted }: SideTexts): BodyStretch[] {
  const values = valuesIn(body)
  if (values.length === 0) return []
  const known = new Set(
    [base, current, wanted].flatMap((side) => valuesIn(side.text).map(([value]) => value)),
  )
  return values
    .filter(([value]) => !known.has(value))
    .map(({ 0: value, index }) => ({ from: index, to: index + value.length }))
}

/** Words that stand more often than both sides together account for. */
function doubledWords(merged: CutText, { base, current, wanted }: SideTexts): BodyStretch[] {
  const inBase = countWords(base)
  const inCurrent = countWords(current)
  const inWanted = countWords(wanted)
  const doubled = new Set<string>()
  for (const [key, count] of countWords(merged)) {
    const added = (inWanted.get(key) ?? 0) - (inBase.get(key) ?? 0)
    // A word the wanted text removed does not lower the limit: with 2 in the base, 2 in the
    // current and 1 in the wanted text, 2 are still accepted. With 1, 1 and 2, the limit is 2 and
    // a third one is reported.
    if (count > (inCurrent.get(key) ?? 0) + Math.max(0, added)) doubled.add(key)
  }
  return stretchesWhere(merged, (key, index) => doubled.has(key) && isWordPiece(merged.keys, index))
}

function stretchesWhere(
  { keys, starts }: CutText,
  isMeant: (key: string, index: number) => boolean,
): BodyStretch[] {
  // A token ends where the next one starts, so starts needs one entry more than keys, or the last
  // token would have no end.
  return keys.flatMap((key, index) =>
    isMeant(key, index) ? [{ from: intAt(starts, index), to: intAt(starts, index + 1) }] : [],
  )
}

function countWords({ keys }: CutText): Map<string, number> {
  const counts = new Map<string, number>()
  keys.forEach((key, index) => {
    if (isWordPiece(keys, index)) counts.set(key, (counts.get(key) ?? 0) + 1)
  })
  return counts
}
