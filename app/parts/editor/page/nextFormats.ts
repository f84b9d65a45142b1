import { type EditorState, StateEffect, StateField, Transaction } from '@codemirror/state'
import { type Format, formatsAt, styledOn } from '@fendles/core/note-text/letters'
import { typedLink } from './typedLink'

export type Formats = readonly Format[]

/**
 * The value of `nextFormats` while markers must stay as they are, because somebody is typing
 * Markdown by hand or a keyboard is composing a word.
 */
export const AS_TYPED = 'as typed'

type Next = Formats | typeof AS_TYPED | null

export const setNextFormats = StateEffect.define<Next>()

/** The formatting of the text typed next. Null if it is the same as at the caret. */
export const nextFormats = StateField.define<Next>({
  create: () => null,
  update(next, transaction) {
    const { effects, selection, docChanged } = transaction
    for (const effect of effects) if (effect.is(setNextFormats)) return effect.value
    if (!docChanged) return selection ? null : next
    // Changes by others have no user event. They can arrive between the two stars that end "**milk**".
    const isByOthers = transaction.annotation(Transaction.userEvent) === undefined
    if (next === AS_TYPED) return isTypedInLine(transaction) || isByOthers ? next : null
    return next ?? (closesMarkers(transaction) ? AS_TYPED : null)
  },
})

/** Like `nextFormats`, but null instead of `AS_TYPED`. */
export function chosenFormats(state: EditorState): Formats | null {
  const next = state.field(nextFormats)
  return next === AS_TYPED ? null : next
}

export function formatsAtCaret(state: EditorState): Formats {
  const { head } = state.selection.main
  const line = state.doc.lineAt(head)
  return chosenFormats(state) ?? formatsAt(line.text, head - line.from)
}

/**
 * Whether somebody has just typed a closing marker by hand, as in "**milk**", or is still typing
 * after it. Can also be true while a keyboard composes a word.
 */
export function isTypingMarkdown(transaction: Transaction): boolean {
  const wasTypingMarkdown = transaction.startState.field(nextFormats) === AS_TYPED
  return wasTypingMarkdown
    ? isTypedInLine(transaction) || takesMarkerBack(transaction)
    : closesMarkers(transaction)
}

/** Whether Backspace deletes a typed character that was read as a marker, such as the last "_" of "_private_". */
function takesMarkerBack(transaction: Transaction): boolean {
  const { startState, newDoc, newSelection } = transaction
  const before = startState.doc.lineAt(startState.selection.main.head)
  const after = newDoc.lineAt(newSelection.main.head)
  const isBackspace = transaction.isUserEvent('delete.backward')
  return isBackspace && stylesOn(after.text).length < stylesOn(before.text).length
}

function closesMarkers(transaction: Transaction): boolean {
  const { startState, newDoc, newSelection } = transaction
  const { head } = newSelection.main
  const isMarker = /[*_~+=`)>]/.test(newDoc.sliceString(head - 1, head))
  if (!isMarker || !isTypedInLine(transaction)) return false
  if (typedLink(transaction)) return true
  const before = stylesOn(startState.doc.lineAt(startState.selection.main.head).text)
  const after = stylesOn(newDoc.lineAt(head).text)
  // A "*" typed in bold text would pair with the markers there, and leave it italic.
  return after.length > before.length && before.every((style) => after.includes(style))
}

const stylesOn = (line: string) =>
  styledOn(line)
    .map(({ style }) => style)
    .filter((style) => style !== 'escape')

const isTypedInLine = (transaction: Transaction) =>
  transaction.isUserEvent('input.type') &&
  transaction.newDoc.lines === transaction.startState.doc.lines
