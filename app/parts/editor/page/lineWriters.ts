import type { Transaction } from '@codemirror/state'
import { ITEM_MARKER } from '@fendles/core/note-document/deleteLooseMarkers'
import { linesClientId, wordsClientId } from '@fendles/core/note-document/writerIds'
import * as Y from 'yjs'
import { deleteLines, insertLines } from './lineBreaks'

/**
 * Makes the editor write with `insertLines`, so that new lines don't get mixed up with words that others add to the line
 * above. Ticks and lines that "Undo" restores get the writer id of new lines too. The id is changed back after each
 * transaction, because it also identifies this person's caret.
 */
export function lineWriters(document: Y.Doc) {
  let written: readonly Transaction[] = []
  const isWritten = (event: string) => written.some((change) => change.isUserEvent(event))
  const takeId = ({ origin }: Y.Transaction) => {
    if (isWritten('input.tick') || (origin instanceof Y.UndoManager && restoresLine(origin))) {
      document.clientID = linesClientId(document.clientID)
    }
  }
  const takeWordsId = () => {
    document.clientID = wordsClientId(document.clientID)
  }
  takeWordsId()
  const body = document.getText('body')
  // The editor writes with these methods.
  body.insert = (at, words) => {
    // If somebody types "24. " in a list item, the editor replaces the old marker. In two parts, the new one counts as
    // words, so that no repair changes the number.
    const length = isWritten('input.type') && ITEM_MARKER.test(words) ? 1 : words.length
    insertLines(body, at, words.slice(0, length))
    if (length < words.length) insertLines(body, at + length, words.slice(length))
  }
  body.delete = (at, length) => deleteLines(body, at, length)
  document.on('beforeTransaction', takeId)
  // Before the editor learns of the change. It would take the other id for another person's caret.
  document.on('beforeObserverCalls', takeWordsId)

  return {
    /** `write` writes these changes to the document. */
    during(changes: readonly Transaction[], write: () => void): void {
      written = changes
      write()
      written = []
    },
    stop(): void {
      body.insert = Y.Text.prototype.insert
      body.delete = Y.Text.prototype.delete
      document.off('beforeTransaction', takeId)
      document.off('beforeObserverCalls', takeWordsId)
    },
  }
}

/** Whether the step that is about to be undone or redone has deleted a line break or the marker of a list item. */
function restoresLine({ doc, redoing, undoStack, redoStack }: Y.UndoManager): boolean {
  const { clients } = (redoing ? redoStack : undoStack).at(-1)?.deletions ?? Y.createDeleteSet()
  return [...clients].some(([client, ranges]) =>
    ranges.some(({ clock, len }) => {
      const { id, content } = Y.getItem(doc.store, Y.createID(client, clock))
      if (!(content instanceof Y.ContentString)) return false
      const deleted = content.str.slice(clock - id.clock, clock - id.clock + len)
      return deleted.startsWith('\n') || ITEM_MARKER.test(deleted)
    }),
  )
}
