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
 * Finds the offset in `after` of the box that is at `boxAt` in `current`. Null if that offset isn't in `changed`. Tries
 * the same offset first, then lines with the same words. `marksOf` returns the marks that a box of `after` may have in
 * `current`, such as " " and "x".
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
