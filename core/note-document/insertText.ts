import * as Y from 'yjs'

/**
 * Inserts text like `Y.Text.insert`, which puts it after all deleted text at this place. If that begins with deleted
 * lines, words belong to the line above them. Otherwise they would move to the end of a deleted line that is restored
 * because somebody else wrote in it.
 */
export function insertText(text: Y.Text, at: number, words: string): void {
  const { doc } = text
  const lines = words.includes('\n') ? null : deletedLinesAt(text, at)
  if (!doc || !lines || words === '') {
    Y.Text.prototype.insert.call(text, at, words)
    return
  }
  doc.transact((transaction) => {
    const right = Y.getItemCleanStart(transaction, lines)
    const { left } = right
    const id = Y.createID(doc.clientID, Y.getState(doc.store, doc.clientID))
    const content = new Y.ContentString(words)
    new Y.Item(id, left, left?.lastId ?? null, right, right.id, text, null, content).integrate(
      transaction,
      0,
    )
    // Yjs remembers offsets to find them faster.
    if (text._searchMarker) text._searchMarker.length = 0
  })
}

/** The line break at which deleted lines begin directly after this offset. */
function deletedLinesAt(text: Y.Text, at: number): Y.ID | null {
  const { item: before } = Y.createRelativePositionFromTypeIndex(text, at, -1)
  if (!text.doc || !before) return null
  const left = Y.getItem(text.doc.store, before)
  if (left.lastId.clock !== before.clock) return null
  for (let item = left.right; item?.deleted; item = item.right) {
    const lineBreak = item.content instanceof Y.ContentString ? item.content.str.indexOf('\n') : -1
    if (lineBreak >= 0) return Y.createID(item.id.client, item.id.clock + lineBreak)
  }
  return null
}
