import type { Transaction } from '@codemirror/state'

const SEPARATE_STEPS = [
  'input.paste',
  'input.drop',
  'input.format',
  'input.tick',
  'input.indent',
  /** A change that begins an undo step in the editor of a table cell. */
  'cell.step',
]

/** The maximum number of words that one undo removes if somebody types without a pause. */
const MAX_WORDS = 5

/** Whether "Undo" takes back the change separately from those before it. Moving the caret also ends a step. */
export function beginsUndoStep(transaction: Transaction): boolean {
  const { docChanged, selection, startState, changes } = transaction
  if (!docChanged) return selection !== undefined
  if (SEPARATE_STEPS.some((event) => transaction.isUserEvent(event))) return true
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
