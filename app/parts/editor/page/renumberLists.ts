import {
  type ChangeSpec,
  EditorState,
  type Line,
  type Text,
  type Transaction,
} from '@codemirror/state'
import { isPlainNumbering } from '@fendles/core/note-text/listNumbers'
import { lineStartOf } from './lineStart'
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

/** `at` is the offset of the number in the text. */
type NumberedItem = { line: Line; at: number; number: number }

function renumber(transaction: Transaction): ChangeSpec[] {
  const { startState, newDoc } = transaction
  const { from, to, end } = wholeChange(transaction)
  if (isInCode(startState, from)) return []
  const listsBefore = listsAround(startState.doc, { from, to })
  if (listsBefore.length === 0 || !listsBefore.every(isCounted)) return []
  const longest = Math.max(...listsBefore.map(({ length }) => length))
  return listsAround(newDoc, { from, to: end }).flatMap((list) => {
    // A number higher than the length of the list isn't a position in it. It has another meaning, such as a day.
    const hasMeaning = list.some(({ number }) => number > Math.max(longest, list.length))
    return isCounted(list) || hasMeaning ? [] : numbersFromOne(list)
  })
}

function isCounted(list: readonly NumberedItem[]): boolean {
  return isPlainNumbering(list.map(({ number }) => number))
}

function numbersFromOne(list: readonly NumberedItem[]): ChangeSpec[] {
  return list.flatMap(({ at, number }, index) =>
    number === index + 1
      ? []
      : [{ from: at, to: at + String(number).length, insert: `${index + 1}` }],
  )
}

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

/** The numbered lists that have an item in the range or directly next to it. */
function listsAround(text: Text, { from, to }: Range): NumberedItem[][] {
  const lists: NumberedItem[][] = []
  const last = Math.min(text.lines, text.lineAt(to).number + 1)
  for (let number = Math.max(1, text.lineAt(from).number - 1); number <= last; number++) {
    const item = itemOn(text.line(number))
    const isKnown = lists.some((list) => list.some(({ line }) => line.number === number))
    if (item && !isKnown) lists.push(listOf(text, item))
  }
  return lists
}

function itemOn(line: Line): NumberedItem | null {
  const { quote, indent, item } = lineStartOf(line.text)
  const number = Number.parseInt(item?.marker ?? '', 10)
  return Number.isNaN(number)
    ? null
    : { line, at: line.from + quote.length + indent.length, number }
}

function listOf(text: Text, item: NumberedItem): NumberedItem[] {
  const above = [...itemsFrom(text, item, -1)].reverse()
  return [...above, item, ...itemsFrom(text, item, 1)]
}

/**
 * The items after (`step` 1) or before (`step` -1) an item in its list. Skips nested lists and
 * empty lines.
 */
function* itemsFrom(text: Text, { line, at }: NumberedItem, step: 1 | -1) {
  const depth = at - line.from
  for (let next = line.number + step; next >= 1 && next <= text.lines; next += step) {
    const other = text.line(next)
    const { quote, indent } = lineStartOf(other.text)
    if (other.text.trim() === '' || quote.length + indent.length > depth) continue
    const item = itemOn(other)
    if (!item || item.at - other.from < depth) return
    yield item
  }
}
