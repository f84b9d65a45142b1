import { lineEndAt, lineStartAt } from '../../values/wholeLines'

/** The offsets at which a task action changed the text. Null if the length changed, because a tick never changes it. */
export function changedOffsets(before: string, after: string): Set<number> | null {
  if (before.length !== after.length) return null
  const offsets = new Set<number>()
  for (let offset = 0; offset < before.length; offset += 1) {
    if (before[offset] !== after[offset]) offsets.add(offset)
  }
  return offsets
}

/**
 * Finds the offset that a box had right after a task action, when the text was `after`. `boxAt` is its offset in the
 * `current` text. Null if the action didn't change the box. `marksOf` returns the marks that the box may have now; by
 * default, only its mark in `after`.
 */
export function changedBoxFor(
  after: string,
  current: string,
  boxAt: number,
  changed: ReadonlySet<number>,
  marksOf: (offset: number) => string = (offset) => after.charAt(offset),
): number | null {
  const line = maskedLine(current, boxAt)
  const isThisBox = (offset: number) =>
    marksOf(offset).includes(current.charAt(boxAt)) && maskedLine(after, offset) === line
  if (changed.has(boxAt) && isThisBox(boxAt)) return boxAt
  return [...changed].find(isThisBox) ?? null
}

/** The line around an offset without the character at the offset, so that ticks don't matter. */
function maskedLine(text: string, offset: number): string {
  const before = text.slice(lineStartAt(text, offset), offset)
  return `${before}\0${text.slice(offset + 1, lineEndAt(text, offset + 1))}`
}
