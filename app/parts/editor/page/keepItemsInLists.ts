import { type ChangeSpec, EditorState, type Line, type Transaction } from '@codemirror/state'
import { indentInside, lineStartOf } from '@fendles/core/note-text/lineStart'
import { itemAbove } from './linesIn'
import { isInBlock } from './noteBlocks'
import { mayAdaptText, wholeChange } from './typedChange'

/**
 * Moves nested items to the left if the items above them are deleted, become text, or are separated from them by pasted
 * text. With their old indentation, Markdown would read them as text or code.
 */
export const keepItemsInLists = EditorState.transactionFilter.of((transaction) => {
  const changes = mayAdaptText(transaction) ? moveLostItems(transaction) : []
  return changes.length > 0 ? [transaction, { changes, sequential: true }] : transaction
})

/** With three spaces, the items also stay inside if the text above them becomes an item again. */
const INDENT_BELOW_TEXT = 3

function moveLostItems(transaction: Transaction): ChangeSpec[] {
  const { newDoc } = transaction
  const isMove = transaction.isUserEvent('move')
  const moved = isMove ? newDoc.lineAt(wholeChange(transaction).from) : null
  const first = [moved, lineBelow(transaction)].find((line) => line && isLost(transaction, line))
  if (!first) return []
  const parent = itemAbove(newDoc, first, lineStartOf(first.text).indent.length - 1)
  const target = parent
    ? indentInside({ ...parent, indent: inSpaces(parent.indent) })
    : INDENT_BELOW_TEXT
  const changes: ChangeSpec[] = []
  let outermost = Number.POSITIVE_INFINITY
  for (let number = first.number; number <= newDoc.lines; number++) {
    const line = newDoc.line(number)
    const { quote, indent } = lineStartOf(line.text)
    if (line.text.trim() === '') continue
    const { length } = inSpaces(indent)
    if (length <= target) break
    outermost = Math.min(outermost, length)
    const from = line.from + quote.length
    const insert = ' '.repeat(target + length - outermost)
    changes.push({ from, to: from + indent.length, insert })
  }
  return changes
}

/** The first line with text below the change, unless the change can't affect it. */
function lineBelow(transaction: Transaction): Line | null {
  const { startState, newDoc } = transaction
  const { from, to, end } = wholeChange(transaction)
  const before = startState.doc.lineAt(from)
  const isWithinLine = newDoc.lines === startState.doc.lines && to <= before.to
  const lengthOfStart = ({ text }: Line) => lineStartOf(text).length
  if (isWithinLine && lengthOfStart(before) === lengthOfStart(newDoc.lineAt(from))) return null
  let line = newDoc.lineAt(end)
  if (end > line.from) {
    if (line.number === newDoc.lines) return null
    line = newDoc.line(line.number + 1)
  }
  while (line.text.trim() === '' && line.number < newDoc.lines) line = newDoc.line(line.number + 1)
  return line
}

/** Whether the line was a list item before the change and isn't any more. */
function isLost(transaction: Transaction, { text, from }: Line): boolean {
  const { startState, state, changes } = transaction
  const { quote, indent, item } = lineStartOf(text)
  if (!item || !/\t| {4}/.test(indent)) return false
  const marker = from + quote.length + indent.length + item.marker.length
  // Moving a line inserts the one that it passes again.
  const wasItem = transaction.isUserEvent('move')
    ? isInBlock(startState, wholeChange(transaction).to, ['ListItem'])
    : isInBlock(startState, changes.invertedDesc.mapPos(marker), ['ListMark'])
  return wasItem && !isInBlock(state, marker, ['ListMark'])
}

const inSpaces = (indent: string) => indent.replaceAll('\t', '    ')
