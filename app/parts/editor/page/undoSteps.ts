import type { Transaction } from '@codemirror/state'

const OWN_STEPS = [
  'input.paste',
  'input.drop',
  'input.format',
  'input.tick',
  'input.indent',
  /** In a cell of a table, such as the first key there. */
  'cell.step',
]

/** How many words one undo takes back at most when somebody types without a pause. */
const MAX_WORDS = 5

/** Whether one press of undo should stop before this change. */
export function beginsUndoStep(transaction: Transaction): boolean {
  const { docChanged, selection, startState, changes } = transaction
  if (!docChanged) return selection !== undefined
  if (OWN_STEPS.some((event) => transaction.isUserEvent(event))) return true
  let begins = false
  changes.iterChanges((from, _to, _newFrom, _newTo, inserted) => {
    const line = startState.doc.lineAt(from)
    const before = line.text.slice(0, from - line.from)
    const beginsWord = /\s$/.test(before) && /^\S/.test(inserted.line(1).text)
    const isFull = beginsWord && before.trim().split(/\s+/).length % MAX_WORDS === 0
    begins ||= inserted.lines > 1 || isFull
  })
  return begins
}
