import { EditorState } from '@codemirror/state'
import { lineStartOf } from '@fendles/core/note-text/lineStart'
import { escapeBlockStart } from '@fendles/core/note-text/writing/lineStartEscapes'
import { commonPrefix } from '@fendles/core/text-merge/diff/commonEnds'
import { isAtLineStart } from './linesIn'
import { isInCode } from './noteBlocks'
import { isDirectEdit, wholeChange } from './typedChange'

/**
 * When somebody deletes the words before a sign, or presses Enter there, the sign begins a line: "at > 5" becomes "> 5".
 * A backslash keeps it from disappearing as the marker of a quote, list or heading.
 */
export const keepSigns = EditorState.transactionFilter.of((transaction) => {
  const { startState, newDoc, docChanged } = transaction
  const isComposed = transaction.isUserEvent('input.type.compose')
  if (!docChanged || !isDirectEdit(transaction) || isComposed) return transaction
  const { to, end } = wholeChange(transaction)
  const line = newDoc.lineAt(end)
  const before = newDoc.sliceString(line.from, end)
  const rest = newDoc.sliceString(end, line.to)
  const slash = missingBackslash(rest)
  const beginsLine = lineStartOf(before).length === before.length
  if (slash === null || !beginsLine) return transaction
  if (isAtLineStart(startState, to) || isInCode(startState, to)) return transaction
  return [transaction, { changes: { from: end + slash, insert: '\\' }, sequential: true }]
})

/** Where a line that begins with this text needs a backslash, so that its first sign isn't read as a marker. */
export function missingBackslash(text: string): number | null {
  const escaped = escapeBlockStart(text, { isFirst: true })
  return escaped === text ? null : commonPrefix(escaped, text)
}
