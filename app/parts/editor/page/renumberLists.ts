import {
  type ChangeSpec,
  EditorState,
  type Line,
  type Text,
  type Transaction,
} from '@codemirror/state'
import { lineStartOf } from '@fendles/core/note-text/lineStart'
import { isPlainNumbering } from '@fendles/core/note-text/listNumbers'
import {
  isCounted,
  itemOn,
  listOf,
  listsBetween,
  type NumberedItem,
  numbersFromOne,
} from '@fendles/core/note-text/numberedLists'
import { isInCode } from './noteBlocks'
import type { Range } from './styledParts'
import { wholeChange } from './typedChange'

/** Renumbers a list when items are added, deleted or moved. Keeps numbers with a meaning, as in "24. Dezember". */
export const renumberLists = EditorState.transactionFilter.of((transaction) => {
  const changes = mayChangeNumbers(transaction) ? renumber(transaction) : []
  return changes.length > 0 ? [transaction, { changes, sequential: true }] : transaction
})

/**
 * Whether lists may need new numbers after the change. Other people's changes and undo steps already contain the right
 * numbers.
 */
function mayChangeNumbers(transaction: Transaction): boolean {
  const { docChanged, startState, newDoc } = transaction
  const isBy = (event: string) => transaction.isUserEvent(event)
  if (!docChanged || isBy('input.format.code')) return false
  if (['input.indent', 'input.format', 'move'].some(isBy)) return true
  const { from, to } = wholeChange(transaction)
  const line = startState.doc.lineAt(from)
  const isWithinLine = newDoc.lines === startState.doc.lines && to <= line.to
  const isItemAsBefore = !itemOn(line) === !itemOn(newDoc.lineAt(from))
  return !(isWithinLine && isItemAsBefore) && ['input', 'delete'].some(isBy)
}

function renumber(transaction: Transaction): ChangeSpec[] {
  const { startState, newDoc } = transaction
  const { from, to, end } = wholeChange(transaction)
  if (isInCode(startState, from)) return []
  const listsBefore = listsAround(startState.doc, { from, to })
  if (listsBefore.length === 0) return []
  // A pasted list may continue another one above a paragraph or code, so it keeps its numbers unless it joins a list here.
  const isPasted = (list: readonly NumberedItem[]) =>
    transaction.isUserEvent('input.paste') &&
    list.every(({ line }) => line.from >= from && line.from <= end)
  const longest = Math.max(...listsBefore.map(({ length }) => length))
  return listsAround(newDoc, { from, to: end }).flatMap((list) => {
    // A number higher than the length of the list isn't a position in it. It has another meaning, such as a day.
    const hasMeaning = list.some(({ number }) => number > Math.max(longest, list.length))
    // Only lists whose numbers counted their items are renumbered. A list of dates can contain such a list.
    const before = listsBefore.filter((other) => depthOf(other) === depthOf(list))
    const wasCounted = (before.length > 0 ? before : listsBefore).every(isCounted)
    return isCounted(list) || isPasted(list) || hasMeaning || !wasCounted
      ? []
      : numbersFromOne(list)
  })
}

const depthOf = ([item]: readonly NumberedItem[]) => item && item.at - item.line.from

/**
 * The number at the start of a line, if it belongs to the text, as in "24. Dezember", and doesn't just count the items of
 * a list. A heading also keeps numbers that continue such a list, and the only number of a list: "1. Introduction".
 */
export function numberInText(text: Text, line: Line, { isHeading }: { isHeading: boolean }) {
  const item = itemOn(line)
  const start = lineStartOf(line.text)
  if (!item || line.text.length <= start.length) return ''
  const numbers = listOf(text, item).map(({ number }) => number)
  const isCounting = isPlainNumbering(numbers)
  const isInText = isHeading
    ? numbers.length === 1 || !isCounting
    : !isCounting && !numbers.includes(item.number - 1)
  return isInText ? `${start.item?.marker} ` : ''
}

/** The numbered lists that have an item in the range or next to it. Empty lines and nested lists don't end a list. */
function listsAround(text: Text, { from, to }: Range): NumberedItem[][] {
  let first = text.lineAt(from).number - 1
  let last = text.lineAt(to).number + 1
  while (first > 1 && text.line(first).text.trim() === '') first--
  while (last < text.lines && !/^\S/.test(text.line(last).text)) last++
  return listsBetween(text, first, last)
}
