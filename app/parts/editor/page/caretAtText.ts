import { EditorSelection, EditorState, type Transaction } from '@codemirror/state'
import type { EditorView } from '@codemirror/view'
import { lineStartOf } from './lineStart'
import { isInCode } from './noteBlocks'

/** Before a line's words stand signs that are never seen: from there, the way back is the line above. */
export function goToLineAbove({ state, dispatch }: EditorView): boolean {
  const { head, empty } = state.selection.main
  const line = state.doc.lineAt(head)
  const { item, quote, length } = lineStartOf(line.text)
  if (!empty || line.from === 0 || head !== line.from + length || (!item && !quote)) return false
  dispatch({ selection: { anchor: line.from - 1 }, scrollIntoView: true, userEvent: 'select' })
  return true
}

/**
 * Keeps the caret out of the signs of lists and quotes, which are never seen, and out of those of a
 * heading, which are seen only once it is beside them.
 */
export const caretAtText = EditorState.transactionFilter.of((transaction) => {
  const { selection, startState, newDoc } = transaction
  if (!selection || transaction.docChanged || !selection.main.empty) return transaction
  const { head } = selection.main
  const line = newDoc.lineAt(head)
  const { heading, item, quote, length } = lineStartOf(line.text)
  const isIntoSeen = heading === '' || goesOnBeside(transaction, line.from, line.from + length)
  const textStart = line.from + length - (isIntoSeen ? heading.length : 0)
  const isSeen = !item && !quote && isIntoSeen
  if (isSeen || head >= textStart || isInCode(startState, head)) return transaction
  return [transaction, { selection: EditorSelection.cursor(textStart), sequential: true }]
})

/** Whether a key moves the caret that is beside these signs already. */
function goesOnBeside(transaction: Transaction, from: number, to: number): boolean {
  const { head } = transaction.startState.selection.main
  const isByKey = transaction.isUserEvent('select') && !transaction.isUserEvent('select.pointer')
  return isByKey && from <= head && head <= to
}
