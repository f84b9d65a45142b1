import type * as Y from 'yjs'
import type { TextEdit } from '../text-merge/textEdits'
import { insertText } from './insertText'
import { linesClientId } from './writerIds'

/**
 * Applies edits, which must be in the order of the text. New lines get a high client id, so that
 * Yjs puts them after words that somebody else adds to the end of the line above.
 */
export function editText(text: Y.Text, edits: readonly TextEdit[], origin?: symbol): void {
  const { doc } = text
  if (!doc) return
  const { clientID } = doc
  doc.transact(() => {
    // Starts at the end, so that no edit changes the offsets of the next one.
    for (const { from, to, insert } of edits.toReversed()) {
      text.delete(from, to - from)
      doc.clientID = insert.startsWith('\n') ? linesClientId(clientID) : clientID
      insertText(text, from, insert)
    }
    doc.clientID = clientID
  }, origin)
}
