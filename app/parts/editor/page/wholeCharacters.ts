import { type ChangeSpec, EditorState, type Text } from '@codemirror/state'

const PAIR = /^[\uD800-\uDBFF][\uDC00-\uDFFF]$/

/**
 * Extends changes to whole surrogate pairs. To turn "😀" into "😂", CodeMirror replaces only the
 * second half, but a note's document can't store half a pair.
 */
export const wholeCharacters = EditorState.transactionFilter.of((transaction) => {
  const { startState, newDoc, newSelection } = transaction
  const wider: ChangeSpec[] = []
  transaction.changes.iterChanges((fromA, toA, fromB, toB) => {
    const from = isWithinCharacter(startState.doc, fromA) ? fromB - 1 : fromB
    const to = isWithinCharacter(startState.doc, toA) ? toB + 1 : toB
    if (from < fromB || to > toB) wider.push({ from, to, insert: newDoc.slice(from, to) })
  })
  if (wider.length === 0) return transaction
  return [transaction, { changes: wider, selection: newSelection, sequential: true }]
})

function isWithinCharacter(text: Text, at: number): boolean {
  return at > 0 && PAIR.test(text.sliceString(at - 1, at + 1))
}
