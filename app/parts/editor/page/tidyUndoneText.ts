import { deleteLooseMarkers } from '@fendles/core/note-document/deleteLooseMarkers'
import { editText } from '@fendles/core/note-document/editText'
import { insertAfter } from '@fendles/core/note-document/insertText'
import { itemText } from '@fendles/core/note-document/itemText'
import { joinDoubledMarks } from '@fendles/core/note-document/joinDoubledMarks'
import { renumberMergedLists } from '@fendles/core/note-document/renumberMergedLists'
import * as Y from 'yjs'

/**
 * Repairs what "Undo" has changed if others have changed the same lines. If nobody else has written, the text is already
 * as it was before the step, and earlier steps couldn't take back a repair.
 */
export function tidyUndoneText(document: Y.Doc, othersOrigin: unknown): void {
  const text = document.getText('body')
  let othersWrote = false
  document.on('update', (_update, origin) => {
    othersWrote ||= origin === othersOrigin
  })
  document.on('afterAllTransactions', (_document, transactions) => {
    const undone = transactions.find(({ origin }) => origin instanceof Y.UndoManager)
    if (!undone) return
    document.transact(() => {
      placeRestored(text, undone, { othersWrote })
      if (!othersWrote) return
      joinDoubledMarks(text)
      deleteLooseMarkers(text)
      editText(text, renumberMergedLists(text))
    })
  })
}

/**
 * "Undo" restores each piece of a deleted line separately, so that a line that somebody else adds could end up between
 * them. It also restores a corrected word behind what others have added to it. So this writes restored text again, as one
 * piece and in the place of the correction.
 */
function placeRestored(
  text: Y.Text,
  { beforeState, deleteSet, origin }: Y.Transaction,
  { othersWrote }: { othersWrote: boolean },
): void {
  const steps = origin instanceof Y.UndoManager ? [...origin.undoStack, ...origin.redoStack] : []
  const inSteps = Y.mergeDeleteSets(steps.map(({ deletions }) => deletions))
  const all: Y.Item[][] = []
  let isRestored = false
  for (let item = text._start; item; item = item.right) {
    if (canReturn(item, inSteps)) isRestored = false
    if (item.deleted) continue
    const isNew = item.id.clock >= (beforeState.get(item.id.client) ?? 0)
    if (isNew && isRestored) all.at(-1)?.push(item)
    else if (isNew) all.push([item])
    isRestored = isNew
  }
  for (const pieces of all) {
    const [first] = pieces
    const correction = correctionBefore(first, { undone: deleteSet, inSteps, othersWrote })
    if (!text.doc || !first || (pieces.length === 1 && !correction)) continue
    const { clientID, store } = text.doc
    const words = pieces.map(itemText).join('')
    const { client } = first.id
    let clock = Y.getState(store, client)
    text.doc.clientID = client
    insertAfter(text, (correction ?? first).left, words)
    text.doc.clientID = clientID
    for (const piece of pieces) {
      text.doc.transact((transaction) => piece.delete(transaction))
      // Earlier steps find the text by these references.
      piece.redone = Y.createID(client, clock)
      clock += piece.length
    }
  }
}

/** The text that was undone and had replaced the restored text. Others may have added words to it. */
function correctionBefore(
  restored: Y.Item | undefined,
  { undone, inSteps, othersWrote }: { undone: DeleteSet; inSteps: DeleteSet; othersWrote: boolean },
): Y.Item | null {
  let added: Y.Item | null = null
  for (let item = restored?.left; item; item = item.left) {
    if (!item.deleted && !othersWrote) return null
    if (!item.deleted) added = item
    else if (Y.isDeleted(undone, item.id)) {
      return !added || Y.compareIDs(added.origin, item.lastId) ? item : null
    } else if (added || canReturn(item, inSteps)) return null
  }
  return null
}

/** Whether another step can bring this deleted text back. Moving words across it would change their order. */
function canReturn({ id, deleted, redone }: Y.Item, inSteps: DeleteSet): boolean {
  return deleted && !redone && Y.isDeleted(inSteps, id)
}

type DeleteSet = Y.Transaction['deleteSet']
