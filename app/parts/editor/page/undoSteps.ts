import type { Transaction } from '@codemirror/state'

const OWN_STEPS = [
  'input.paste',
  'input.drop',
  'input.format',
  'input.tick',
  'input.indent',
  /** The first key in another cell of a table. */
  'input.cell',
]

/**
 * Whether one press of undo should stop before this change. What is typed without a pause counts
 * as one step otherwise, however long it is.
 */
export function beginsUndoStep(transaction: Transaction): boolean {
  if (!transaction.docChanged) return transaction.selection !== undefined
  if (OWN_STEPS.some((event) => transaction.isUserEvent(event))) return true
  let endsLine = false
  transaction.changes.iterChanges((_from, _to, _newFrom, _newTo, inserted) => {
    endsLine ||= inserted.lines > 1
  })
  return endsLine
}
