import { EditorState, type Extension } from '@codemirror/state'
import { linesClientId } from '@fendles/core/note-document/writerIds'
import { ySyncAnnotation } from 'y-codemirror.next'
import * as Y from 'yjs'

/**
 * If somebody else goes on writing where the caret is, it moves along to the end of their words. Otherwise, a person who
 * taps behind a half-typed word would get its rest behind the caret, and tear it apart with the next line. Behind the
 * person's own letters, the caret stays.
 */
export function caretBehindOthers(text: Y.Text): Extension {
  return EditorState.transactionFilter.of((transaction) => {
    const { changes, newDoc, startState } = transaction
    const { empty, head } = startState.selection.main
    if (!empty || !transaction.annotation(ySyncAnnotation)) return transaction
    const from = changes.mapPos(head, -1)
    const [words = ''] = newDoc.sliceString(from, changes.mapPos(head, 1)).split('\n', 1)
    const end = from + words.length
    if (words === '' || isOwn(text, from) || isOwn(text, end)) return transaction
    return [transaction, { selection: { anchor: end }, sequential: true }]
  })
}

/** Whether the person has written the letter before `at`. */
function isOwn(text: Y.Text, at: number): boolean {
  const { item } = Y.createRelativePositionFromTypeIndex(text, at, -1)
  const own = text.doc?.clientID ?? 0
  return item?.client === own || item?.client === linesClientId(own)
}
