import { deleteLooseMarkers } from '@fendles/core/note-document/deleteLooseMarkers'
import { editText } from '@fendles/core/note-document/editText'
import { insertAfter } from '@fendles/core/note-document/insertText'
import { joinDoubledMarks } from '@fendles/core/note-document/joinDoubledMarks'
import { renumberMergedLists } from '@fendles/core/note-document/renumberMergedLists'
import * as Y from 'yjs'

/** Repairs what "Undo" has changed if others have changed the same lines. */
export function tidyUndoneText(text: Y.Text, undone: Y.Transaction): void {
  joinDoubledMarks(text)
  deleteLooseMarkers(text)
  placeRestored(text, undone)
  editText(text, renumberMergedLists(text))
}

/**
 * "Undo" restores each piece of a deleted line separately, so that a line that somebody else adds could end up between
 * them. It also restores a corrected word behind what others have added to it. So this writes restored text again, as one
 * piece and in the place of the correction.
 */
function placeRestored(text: Y.Text, { beforeState, deleteSet }: Y.Transaction): void {
  const all: Y.Item[][] = []
  let isRestored = false
  for (let item = text._start; item; item = item.right) {
    if (item.deleted) continue
    const isNew = item.id.clock >= (beforeState.get(item.id.client) ?? 0)
    if (isNew && isRestored) all.at(-1)?.push(item)
    else if (isNew) all.push([item])
    isRestored = isNew
  }
  for (const pieces of all) {
    const correction = correctionBefore(pieces[0], deleteSet)
    if (!text.doc || (pieces.length === 1 && !correction)) continue
    const { clientID, store } = text.doc
    let clock = Y.getState(store, clientID)
    insertAfter(text, (correction ?? pieces[0])?.left ?? null, pieces.map(textOf).join(''))
    for (const piece of pieces) {
      text.doc.transact((transaction) => piece.delete(transaction))
      // Earlier steps find the text by these references.
      piece.redone = Y.createID(clientID, clock)
      clock += piece.length
    }
  }
}

const textOf = ({ content }: Y.Item) => (content instanceof Y.ContentString ? content.str : '')

/** The text that was undone and had replaced the restored text. Others may have added words to it. */
function correctionBefore(restored: Y.Item | undefined, undone: Y.Transaction['deleteSet']) {
  let added: Y.Item | null = null
  for (let item = restored?.left; item; item = item.left) {
    if (!item.deleted) added = item
    else if (Y.isDeleted(undone, item.id)) {
      return !added || Y.compareIDs(added.origin, item.lastId) ? item : null
    } else if (added) return null
  }
  return null
}
