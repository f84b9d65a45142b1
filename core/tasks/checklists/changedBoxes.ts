import { lineEndAt, lineStartAt } from '../../values/wholeLines'

/** The offsets at which two texts differ. Null if their lengths differ, which ticking a checkbox never causes. */
export function changedOffsets(before: string, after: string): Set<number> | null {
  if (before.length !== after.length) return null
  const offsets = new Set<number>()
  for (let offset = 0; offset < before.length; offset += 1) {
    if (before[offset] !== after[offset]) offsets.add(offset)
  }
  return offsets
}

/**
 * Returns the offset that the checkbox at `boxAt` in `current` has in `after`, the text right after
 * a task action. Null if the action didn't change this checkbox, or if its line has been edited.
 * `possibleMarksAt` returns the marks that a box from `after` may have in `current`.
 */
export function changedBoxFor(
  after: string,
  current: string,
  boxAt: number,
  changed: ReadonlySet<number>,
  possibleMarksAt: (offset: number) => string = (offset) => after.charAt(offset),
): number | null {
  const line = maskedLine(current, boxAt)
  const isThisBox = (offset: number) =>
    possibleMarksAt(offset).includes(current.charAt(boxAt)) && maskedLine(after, offset) === line
  if (changed.has(boxAt) && isThisBox(boxAt)) return boxAt
  return [...changed].find(isThisBox) ?? null
}

/** The line around an offset without the character at the offset, so that ticks don't matter. */
function maskedLine(text: string, offset: number): string {
  const before = text.slice(lineStartAt(text, offset), offset)
  return `${before}\0${text.slice(offset + 1, lineEndAt(text, offset + 1))}`
}
