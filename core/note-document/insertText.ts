import * as Y from 'yjs'
import { lineStartAt } from '../values/wholeLines'
import { ITEM_MARKER } from './deleteLooseMarkers'
import { itemText } from './itemText'
import { isLinesClientId, linesClientId } from './writerIds'

/**
 * Inserts text like `Y.Text.insert`, which puts it after all deleted text at this place. But at the end of a word or
 * line, text belongs to what is before it. Otherwise, corrected letters would end up behind words that somebody else has
 * added to the uncorrected word, or in a deleted line below that is restored.
 *
 * New lines and list markers get a client id of their own.
 */
export function insertText(text: Y.Text, at: number, words: string): void {
  const { doc } = text
  if (!doc || words === '') return
  const { clientID } = doc
  if (beginsLine(text, at, words)) doc.clientID = linesClientId(clientID)
  const left = endBefore(text, at, words)
  if (left !== undefined) insertAfter(text, left, words)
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
    const origin = words.startsWith('\n') ? originOfBreak(left, right, doc) : (left?.lastId ?? null)
    const item = new Y.Item(id, null, origin, null, right?.id ?? null, text, null, content)
    // Finds the place in the same way as other devices do.
    item.getMissing(transaction, doc.store)
    item.integrate(transaction, 0)
    // Yjs remembers offsets to find them faster.
    if (text._searchMarker) text._searchMarker.length = 0
  })
}

/**
 * Yjs keeps text together with the letter after which it was written. At the end of a line, a line break belongs to the
 * whole line, not only to its last word. Otherwise, words that somebody else adds to the line at the same time could end
 * up behind the break.
 */
function originOfBreak(left: Y.Item | null, right: Y.Item | null, { store }: Y.Doc): Y.ID | null {
  let origin = left?.lastId ?? null
  if (right && !itemText(right).startsWith('\n')) return origin
  // Going back further than the next line does would lead to different texts on different devices.
  while (origin && !Y.compareIDs(origin, right?.origin ?? null)) {
    const item = Y.getItem(store, origin)
    const offset = origin.clock - item.id.clock
    if (isLinesClientId(item.id.client) || itemText(item).charAt(offset) === '\n') break
    origin = offset > 0 ? Y.createID(origin.client, origin.clock - 1) : item.origin
  }
  return origin
}

/**
 * What a line break or the words after deleted text continue. Null is the start of the text. Undefined if `Y.Text.insert`
 * finds the right place.
 */
function endBefore(text: Y.Text, at: number, words: string): Y.Item | null | undefined {
  const { item: before } = Y.createRelativePositionFromTypeIndex(text, at, -1)
  const left = before && text.doc ? Y.getItem(text.doc.store, before) : null
  if (left?.lastId.clock !== before?.clock) return undefined
  let end = left
  let next = left ? left.right : text._start
  while (next?.deleted) {
    end = next
    next = next.right
  }
  if (words.startsWith('\n')) return end
  if (end === left) return undefined
  // The new marker of a list item stays before the words that somebody else writes at the start of the item.
  if (ITEM_MARKER.test(words)) return left
  // A space also belongs to a word that begins with a marker, such as "**".
  const belongsTo = /^\s/.test(words) ? /^\S/ : /^[\p{L}\p{N}]/u
  return next && belongsTo.test(itemText(next)) ? undefined : left
}
