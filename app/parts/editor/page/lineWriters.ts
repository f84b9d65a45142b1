import type { Transaction } from '@codemirror/state'
import { insertText } from '@fendles/core/note-document/insertText'
import { linesClientId, wordsClientId } from '@fendles/core/note-document/writerIds'
import * as Y from 'yjs'

/**
 * Uses a separate writer id for new lines, so that they don't get mixed up with words that others add to the line
 * above. Changes the id back after each insertion, because it also identifies this person's caret.
 */
export function lineWriters(document: Y.Doc) {
  let isNewLine = false
  // "Undo" can bring back lines too.
  const takeLinesId = ({ origin }: Y.Transaction) => {
    if (isNewLine || origin instanceof Y.UndoManager)
      document.clientID = linesClientId(document.clientID)
  }
  const takeWordsId = () => {
    document.clientID = wordsClientId(document.clientID)
  }
  takeWordsId()
  const body = document.getText('body')
  body.insert = (at, words) => insertText(body, at, words)
  document.on('beforeTransaction', takeLinesId)
  document.on('afterTransaction', takeWordsId)

  return {
    /** `write` writes these changes to the document. */
    during(changes: readonly Transaction[], write: () => void): void {
      isNewLine = changes.some(beginsLine)
      write()
      isNewLine = false
    },
    stop(): void {
      body.insert = Y.Text.prototype.insert
      document.off('beforeTransaction', takeLinesId)
      document.off('afterTransaction', takeWordsId)
    },
  }
}

function beginsLine({ changes }: Transaction): boolean {
  let isLine = false
  changes.iterChanges((_from, _to, _start, _end, text) => {
    isLine ||= text.lines > 1 && text.line(1).length === 0
  })
  return isLine
}
