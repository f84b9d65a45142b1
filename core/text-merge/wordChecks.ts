import { intAt } from './at'
import { type CutText, cut, endsLine, isWordPiece, startsWithWord } from './cutText'

/** Offsets in a merged text. */
export type BodyStretch = { from: number; to: number }

export type SideTexts = { base: CutText; current: CutText; wanted: CutText }

/** Words that none of the texts hold: two changes grew together. */
export function unknownWords(body: string, { base, current, wanted }: SideTexts): BodyStretch[] {
  const known = new Set([base, current, wanted].flatMap((side) => side.keys))
  return stretchesWhere(
    cut(body),
    (key) => startsWithWord(key) && !endsLine(key) && !known.has(key),
  )
}

/** Words that stand more often than both sides together account for. */
export function doubledWords(body: string, { base, current, wanted }: SideTexts): BodyStretch[] {
  const merged = cut(body)
  const [inBase, inCurrent, inWanted, inBody] = [base, current, wanted, merged].map(countWords)
  const doubled = new Set<string>()
  for (const [key, count] of inBody ?? []) {
    const added = (inWanted?.get(key) ?? 0) - (inBase?.get(key) ?? 0)
    if (count > (inCurrent?.get(key) ?? 0) + Math.max(0, added)) doubled.add(key)
  }
  return stretchesWhere(merged, (key, index) => doubled.has(key) && isWordPiece(merged.keys, index))
}

function stretchesWhere(
  { keys, starts }: CutText,
  isMeant: (key: string, index: number) => boolean,
): BodyStretch[] {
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
