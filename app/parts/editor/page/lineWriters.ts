import type { Transaction } from '@codemirror/state'
import { ITEM_MARKER } from '@fendles/core/note-document/deleteLooseMarkers'
import { insertText } from '@fendles/core/note-document/insertText'
import { linesClientId, wordsClientId } from '@fendles/core/note-document/writerIds'
import { lineStartOf } from '@fendles/core/note-text/lineStart'
import * as Y from 'yjs'
import { tidyUndoneText } from './tidyUndoneText'

/**
 * Uses a separate writer id for new lines, so that they don't get mixed up with words that others add to the line
 * above. Changes the id back after each insertion, because it also identifies this person's caret.
 */
export function lineWriters(document: Y.Doc) {
  let isNewLine = false
  const takeId = ({ origin }: Y.Transaction) => {
    if (isNewLine || (origin instanceof Y.UndoManager && restoresLine(origin))) {
      document.clientID = linesClientId(document.clientID)
    }
  }
  const takeWordsId = () => {
    document.clientID = wordsClientId(document.clientID)
  }
  takeWordsId()
  const body = document.getText('body')
  const tidyUndone = (_: Y.Doc, transactions: readonly Y.Transaction[]) => {
    const undone = transactions.find(({ origin }) => origin instanceof Y.UndoManager)
    if (!undone) return
    isNewLine = true
    document.transact(() => tidyUndoneText(body, undone))
    isNewLine = false
  }
  // The editor writes typed text with this method. Yjs's own would put corrected letters after words that others added.
  body.insert = (at, words) => insertText(body, at, words)
  document.on('beforeTransaction', takeId)
  document.on('afterAllTransactions', tidyUndone)
  document.on('afterTransaction', takeWordsId)

  return {
    /** `write` writes these changes to the document. */
    during(changes: readonly Transaction[], write: () => void): void {
      isNewLine = changes.some((change) => change.isUserEvent('input.tick') || beginsLine(change))
      write()
      isNewLine = false
    },
    stop(): void {
      body.insert = Y.Text.prototype.insert
      document.off('beforeTransaction', takeId)
      document.off('afterAllTransactions', tidyUndone)
      document.off('afterTransaction', takeWordsId)
    },
  }
}

/** Whether the change inserts lines, or writes the marker of a list item, such as its new number. */
function beginsLine({ changes, newDoc }: Transaction): boolean {
  let isLine = false
  changes.iterChanges((_from, _to, start, _end, text) => {
    const line = newDoc.lineAt(start)
    const { item, length } = lineStartOf(line.text)
    const isAtMarker = item !== null && start < line.from + length
    isLine ||=
      (text.lines > 1 && text.line(1).length === 0) ||
      (isAtMarker && text.length < 20 && ITEM_MARKER.test(`${text}`))
  })
  return isLine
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
