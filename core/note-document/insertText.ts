import * as Y from 'yjs'
import { lineStartAt } from '../values/wholeLines'
import { ITEM_MARKER } from './deleteLooseMarkers'
import { linesClientId } from './writerIds'

/**
 * Inserts text like `Y.Text.insert`, which puts it after all deleted text at this place. But at the end of a word or
 * line, text belongs to what is before it. Otherwise, corrected letters would end up behind words that somebody else has
 * added to the uncorrected word, or in a deleted line below that is restored.
 *
 * New lines and list markers get a client id of their own.
 */
export function insertText(text: Y.Text, at: number, words: string): void {
  const { doc } = text
  if (!doc) return
  const { clientID } = doc
  if (beginsLine(text, at, words)) doc.clientID = linesClientId(clientID)
  const left = endBeforeDeleted(text, at, words)
  if (left) insertAfter(text, left, words)
  else Y.Text.prototype.insert.call(text, at, words)
  doc.clientID = clientID
}

function beginsLine(text: Y.Text, at: number, words: string): boolean {
  if (!ITEM_MARKER.test(words)) return words.startsWith('\n')
  // The "- " of "milk - eggs" is text.
  const before = text.toString().slice(0, at)
  return /^[ \t>]*$/.test(before.slice(lineStartAt(before, at)))
}

/** Inserts text directly after `left`, which can be deleted. Null is the start of the text. */
export function insertAfter(text: Y.Text, left: Y.Item | null, words: string): void {
  const { doc } = text
  doc?.transact((transaction) => {
    const right = left ? left.right : text._start
    const id = Y.createID(doc.clientID, Y.getState(doc.store, doc.clientID))
    const content = new Y.ContentString(words)
    const origin = left?.lastId ?? null
    const item = new Y.Item(id, left, origin, right, right?.id ?? null, text, null, content)
    item.integrate(transaction, 0)
    // Yjs remembers offsets to find them faster.
    if (text._searchMarker) text._searchMarker.length = 0
  })
}

/** What the words continue, if deleted text follows it. Null for new lines, and for words that belong to what follows. */
function endBeforeDeleted(text: Y.Text, at: number, words: string): Y.Item | null {
  const { item: before } = Y.createRelativePositionFromTypeIndex(text, at, -1)
  if (!text.doc || !before || !/^[^\n]/.test(words)) return null
  const left = Y.getItem(text.doc.store, before)
  if (left.lastId.clock !== before.clock || !left.right?.deleted) return null
  // The new marker of a list item stays before the words that somebody else writes at the start of the item.
  if (ITEM_MARKER.test(words)) return left
  let next: Y.Item | null = left.right
  while (next?.deleted) next = next.right
  // A space also belongs to a word that begins with a marker, such as "**".
  const belongsTo = /^\s/.test(words) ? /^\S/ : /^[\p{L}\p{N}]/u
  return next?.content instanceof Y.ContentString && belongsTo.test(next.content.str) ? null : left
}
