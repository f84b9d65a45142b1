import * as Y from 'yjs'

/**
 * If two people, unaware of each other, make the same correction, or delete the same words and undo that, each writes the
 * same text. Deletes the second one. Keeps whole lines, because both may have added the same line on purpose.
 *
 * `before` is the document's state vector before an update. Only looks at text from the update. Otherwise, deleting the end
 * of "very very good" later would also delete a "very".
 */
export function deleteRestoredTwice(text: Y.Text, before: ReadonlyMap<number, number>): void {
  const isNew = ({ lastId }: Y.Item) => lastId.clock >= (before.get(lastId.client) ?? 0)
  const doubled: { at: number; length: number }[] = []
  let at = 0
  for (let item = text._start; item; item = item.right) {
    if (item.deleted) continue
    const { left, length } = item
    const isDoubled =
      left && (isNew(left) || isNew(item)) && isSameText(left, item) && isBesideDeleted(text, item)
    if (isDoubled) doubled.push({ at, length })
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
    !a.content.str.includes('\n') &&
    // Markers such as "**" are repaired in pairs.
    /[\p{L}\p{N}]/u.test(a.content.str) &&
    a.id.client !== b.id.client &&
    Y.compareIDs(a.origin, b.origin) &&
    Y.compareIDs(a.rightOrigin, b.rightOrigin)
  )
}

/** Corrections and "Undo" insert text right before what was deleted. */
function isBesideDeleted({ doc }: Y.Text, { rightOrigin, length }: Y.Item): boolean {
  const next = doc && rightOrigin && Y.getItem(doc.store, rightOrigin)
  return !!next && next.deleted && next.length >= length
}
