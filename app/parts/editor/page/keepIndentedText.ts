import { EditorState, type Text, type Transaction, type TransactionSpec } from '@codemirror/state'
import type { TextEdit } from '@fendles/core/text-merge/textEdits'
import { lineStartOf } from './lineStart'
import { linesIn } from './linesIn'
import { blocksBetween, isInCode } from './noteBlocks'
import type { Range } from './styledParts'
import { isDirectEdit, wholeChange } from './typedChange'

export const CODE_INDENT = /^(?: {4}| {0,3}\t)/

/**
 * Keeps typed and pasted paragraphs from becoming code, which is what Markdown makes of indented lines. Their first
 * space or tab is written as a character reference, such as "&#9;". Stored code stays code.
 */
export const keepIndentedText = EditorState.transactionFilter.of((transaction) => {
  const { startState, newDoc, docChanged } = transaction
  if (!docChanged || !isDirectEdit(transaction)) return transaction
  const { from, to, end } = wholeChange(transaction)
  const paragraphs = changedParagraphs(transaction)
  const isIndented = / {4}|\t/.test(newDoc.sliceString(paragraphs.from, paragraphs.to))
  if (!isIndented || isInCode(startState, from)) return transaction
  const withText = transaction.state.update({ ...letterAfterSpaces(transaction), filter: false })
  const changes = indentedCodeIn(withText.state, paragraphs)
    .map((at) => withText.changes.invertedDesc.mapPos(at))
    .filter((at) => at <= end || !isInCode(startState, startState.doc.lineAt(at - end + to).to))
    .map((at) => escapeIndent(newDoc, at))
  return changes.length === 0 ? transaction : [transaction, { changes, sequential: true }]
})

/** Writes the space or tab at this offset as a character reference. */
export function escapeIndent(doc: Text, at: number): TextEdit {
  const isTab = doc.sliceString(at, at + 1) === '\t'
  return { from: at, to: at + 1, insert: isTab ? '&#9;' : '&#32;' }
}

/** Includes the next line with text, because a new empty line above it can turn it into code. */
function changedParagraphs(transaction: Transaction): Range {
  const { newDoc } = transaction
  const { from, end } = wholeChange(transaction)
  let last = newDoc.lineAt(end)
  while (last.text.trim() === '' && last.number < newDoc.lines) last = newDoc.line(last.number + 1)
  return { from: newDoc.lineAt(from).from, to: last.to }
}

/**
 * Spaces alone aren't code yet, but they are replaced before the first word is typed. Changing them later would disturb
 * a keyboard that composes this word.
 */
function letterAfterSpaces({ newDoc, newSelection }: Transaction): TransactionSpec {
  const { head } = newSelection.main
  return /^[ \t]+$/.test(newDoc.lineAt(head).text) ? { changes: { from: head, insert: 'x' } } : {}
}

/** Where the indentation of each line of indented code begins. */
function indentedCodeIn(state: EditorState, { from, to }: Range): number[] {
  const { start, tree } = blocksBetween(state, from, to)
  const found: number[] = []
  tree.iterate({
    enter({ name, node, from: codeFrom, to: codeTo }) {
      if (name !== 'CodeBlock') return
      // In "-     a", the first space belongs to the marker.
      const afterMarker = start + (node.parent?.getChild('ListMark')?.to ?? -1) + 1
      for (const line of linesIn(state, { from: start + codeFrom, to: start + codeTo })) {
        if (from <= line.from && line.from <= to && line.text.trim() !== '')
          found.push(Math.max(line.from + lineStartOf(line.text).quote.length, afterMarker))
      }
    },
  })
  return found
}
