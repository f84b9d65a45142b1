import type * as Y from 'yjs'
import type { TextEdit } from '../text-merge/textEdits'
import { linesClientId } from './writerIds'

/**
 * The edits must be in the order of the text. Text that begins with a line break gets a separate client id. Otherwise,
 * words that somebody else adds to the previous line at the same time could end up in the new line.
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
      text.insert(from, insert)
    }
    doc.clientID = clientID
  }, origin)
}
