import type * as Y from 'yjs'
import type { TextEdit } from '../text-merge/textEdits'
import { linesClientId } from './writerIds'

/**
 * Applies edits of a person, which stand in the order of the text. New lines stay apart from what
 * others write beside them.
 */
export function editText(text: Y.Text, edits: readonly TextEdit[], origin?: symbol): void {
  const { doc } = text
  if (!doc) return
  const { clientID } = doc
  doc.transact(() => {
    // From the end, so that no edit moves the place of the next one.
    for (const { from, to, insert } of edits.toReversed()) {
      text.delete(from, to - from)
      doc.clientID = insert.startsWith('\n') ? linesClientId(clientID) : clientID
      text.insert(from, insert)
    }
    doc.clientID = clientID
  }, origin)
}
