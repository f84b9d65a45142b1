import * as Y from 'yjs'
import { lineCharsOf } from '../tasks/checklists/lineChars'

/** The number of a list item without its full stop, as in "1Milk" or "1- [ ] Milk". */
const LOOSE_NUMBER = /^([ \t]*)(\d{1,9})(?=[^\s\d.)])/gm

type Range = { at: number; length: number }

/**
 * Deletes text that is left over after two people, unaware of each other, changed the same place:
 * - If both delete the same text and undo that, each brings it back. Deletes the second one.
 * - If one turns a list item into text while the other numbers the list again, the new number stays. Deletes it.
 */
export function deleteLeftOvers(text: Y.Text): void {
  const leftOvers = [...restoredTwice(text), ...looseNumbers(text)]
  for (const { at, length } of leftOvers.toSorted((a, b) => b.at - a.at)) text.delete(at, length)
}

function restoredTwice(text: Y.Text): Range[] {
  const found: Range[] = []
  let at = 0
  for (let item = text._start; item; item = item.right) {
    if (item.deleted) continue
    const { left, length } = item
    if (left && isSameText(left, item) && isBesideDeleted(text, item)) found.push({ at, length })
    at += length
  }
  return found
}

function isSameText(a: Y.Item, b: Y.Item): boolean {
  return (
    !a.deleted &&
    a.content instanceof Y.ContentString &&
    b.content instanceof Y.ContentString &&
    a.content.str === b.content.str &&
    a.id.client !== b.id.client &&
    Y.compareIDs(a.origin, b.origin) &&
    Y.compareIDs(a.rightOrigin, b.rightOrigin)
  )
}

/** "Undo" inserts text right before its deleted original. */
function isBesideDeleted({ doc }: Y.Text, { rightOrigin, length }: Y.Item): boolean {
  const next = doc && rightOrigin && Y.getItem(doc.store, rightOrigin)
  return !!next && next.deleted && next.length >= length
}

function looseNumbers(text: Y.Text): Range[] {
  const { doc } = text
  const matches = [...text.toString().matchAll(LOOSE_NUMBER)]
  if (!doc || matches.length === 0) return []
  const chars = lineCharsOf(text)
  return matches.flatMap(({ index, 1: indent = '', 2: number = '' }) => {
    const [at, length] = [index + indent.length, number.length]
    const id = chars.idAt(at)
    const item = id && Y.getItem(doc.store, Y.createID(id.client, id.clock))
    // It was written in front of the full stop, which is gone.
    const isLoose = item instanceof Y.Item && item.length === length && isBesideDeleted(text, item)
    return isLoose ? [{ at, length }] : []
  })
}
