import {
  type ChangeSet,
  type ChangeSpec,
  EditorState,
  type Line,
  type Text,
  type Transaction,
} from '@codemirror/state'
import { countsOn } from '@fendles/core/note-text/listNumbers'
import { lineStartOf } from './lineStart'
import { isInCode } from './noteBlocks'

/**
 * A list that counts its items goes on counting when some come, go or move. Numbers that say
 * something, such as those of days, stay as they were typed.
 */
export const countedLists = EditorState.transactionFilter.of((transaction) => {
  const changes = movesItems(transaction) ? recount(transaction) : []
  return changes.length > 0 ? [transaction, { changes, sequential: true }] : transaction
})

/** Other people's changes and what one takes back have their numbers already. */
function movesItems(transaction: Transaction): boolean {
  const { docChanged, startState, newDoc } = transaction
  if (!docChanged) return false
  const isBy = (event: string) => transaction.isUserEvent(event)
  if (['input.indent', 'input.format', 'move'].some(isBy)) return true
  return newDoc.lines !== startState.doc.lines && ['input', 'delete'].some(isBy)
}

type NumberedItem = { line: Line; at: number; number: number }

function recount({ startState, newDoc, changes }: Transaction): ChangeSpec[] {
  const { before, after } = changedRanges(changes)
  if (isInCode(startState, before.from)) return []
  const listsBefore = listsAround(startState.doc, before)
  if (listsBefore.length === 0 || !listsBefore.every(isCounted)) return []
  const highest = Math.max(...listsBefore.map(({ length }) => length))
  return listsAround(newDoc, after).flatMap((list) => {
    const isFar = list.some(({ number }) => number > Math.max(highest, list.length))
    return isCounted(list) || isFar ? [] : numbersFromOne(list)
  })
}

function isCounted(list: readonly NumberedItem[]): boolean {
  return countsOn(list.map(({ number }) => number))
}

function numbersFromOne(list: readonly NumberedItem[]): ChangeSpec[] {
  return list.flatMap(({ at, number }, index) =>
    number === index + 1
      ? []
      : [{ from: at, to: at + String(number).length, insert: `${index + 1}` }],
  )
}

type Range = { from: number; to: number }

/** All that changed, as one stretch of either text. */
function changedRanges(changes: ChangeSet): { before: Range; after: Range } {
  const before = { from: changes.length, to: 0 }
  const after = { from: changes.newLength, to: 0 }
  changes.iterChangedRanges((fromA, toA, fromB, toB) => {
    before.from = Math.min(before.from, fromA)
    before.to = Math.max(before.to, toA)
    after.from = Math.min(after.from, fromB)
    after.to = Math.max(after.to, toB)
  })
  return { before, after }
}

/** The numbered lists of which a line stands in the range or right beside it. */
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
  const number = Number.parseInt(item?.sign ?? '', 10)
  return Number.isNaN(number)
    ? null
    : { line, at: line.from + quote.length + indent.length, number }
}

function listOf(text: Text, item: NumberedItem): NumberedItem[] {
  const above = [...itemsFrom(text, item, -1)].reverse()
  return [...above, item, ...itemsFrom(text, item, 1)]
}

/** The further items of a list in one direction, past the lists and empty lines between them. */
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
