import type { BlockAnchor } from '../blockAnchor'

/**
 * Carries anchors over one change of the text around them. An anchor whose words the change
 * touched stays as it was.
 */
export function anchorShift(before: string, after: string): (anchor: BlockAnchor) => BlockAnchor {
  if (before === after) return (anchor) => anchor
  const shorter = Math.min(before.length, after.length)
  const prefix = commonLength(shorter, (n) => before[n] === after[n])
  const suffix = commonLength(
    shorter - prefix,
    (n) => before[before.length - 1 - n] === after[after.length - 1 - n],
  )

  return (anchor) => {
    const { anchorStart, anchorEnd, anchorText } = anchor
    const standsBehind = anchorStart >= before.length - suffix
    if (!standsBehind && anchorEnd > prefix) return anchor
    const start = anchorStart + (standsBehind ? after.length - before.length : 0)
    if (anchorText === '' || !after.startsWith(anchorText, start)) return anchor
    return { ...anchor, anchorStart: start, anchorEnd: start + anchorText.length }
  }
}

function commonLength(limit: number, isCommonAt: (n: number) => boolean): number {
  let length = 0
  while (length < limit && isCommonAt(length)) length += 1
  return length
}
