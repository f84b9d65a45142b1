import type * as Y from 'yjs'
import type { TextEdit } from '../text-merge/textEdits'
import { insertText } from './insertText'

/** Applies edits, which must be in the order of the text. */
export function editText(text: Y.Text, edits: readonly TextEdit[], origin?: symbol): void {
  text.doc?.transact(() => {
    // Starts at the end, so that no edit changes the offsets of the next one.
    for (const { from, to, insert } of edits.toReversed()) {
      text.delete(from, to - from)
      insertText(text, from, insert)
    }
  }, origin)
}
