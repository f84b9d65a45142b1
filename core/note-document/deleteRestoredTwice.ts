import * as Y from 'yjs'

/**
 * If two people, unaware of each other, delete the same text and undo that, each brings it back. Deletes the second one.
 */
export function deleteRestoredTwice(text: Y.Text): void {
  const doubled: { at: number; length: number }[] = []
  let at = 0
  for (let item = text._start; item; item = item.right) {
    if (item.deleted) continue
    const { left, length } = item
    if (left && isSameText(left, item) && isBesideDeleted(text, item)) doubled.push({ at, length })
    at += length
  }
  for (const { at: from, length } of doubled.reverse()) text.delete(from, length)
}

function isSameText(a: Y.Item, b: Y.Item): boolean {
  return (
    !a.deleted &&
    a.content instanceof Y.ContentString &&
    b.content instanceof Y.ContentString &&
    a.content.str === b.content.str &&
    // Markers such as "**" are repaired in pairs.
    /[\p{L}\p{N}]/u.test(a.content.str) &&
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
