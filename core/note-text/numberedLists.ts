import type { TextEdit } from '../text-merge/textEdits'
import { lineStartOf } from './lineStart'
import { isPlainNumbering } from './listNumbers'

type Line = { number: number; from: number; text: string }

/** The lines of a text, with numbers from 1 to `lines`. The editor's text fits this type. */
type Lines = { readonly lines: number; line(number: number): Line }

/** `at` is the offset of the number in the text. */
export type NumberedItem = { line: Line; at: number; number: number }

export function linesOfText(text: string): Lines {
  let from = 0
  const lines = text.split('\n').map((line, index) => {
    from += line.length + 1
    return { number: index + 1, from: from - line.length - 1, text: line }
  })
  return { lines: lines.length, line: (number) => lines[number - 1] ?? { number, from, text: '' } }
}

export function itemOn(line: Line): NumberedItem | null {
  const { quote, indent, item } = lineStartOf(line.text)
  const number = Number.parseInt(item?.marker ?? '', 10)
  return Number.isNaN(number)
    ? null
    : { line, at: line.from + quote.length + indent.length, number }
}

/** The numbered lists that have an item on one of the lines from `first` to `last`. */
export function listsBetween(text: Lines, first: number, last: number): NumberedItem[][] {
  const lists: NumberedItem[][] = []
  const known = new Set<number>()
  for (let number = Math.max(1, first); number <= Math.min(text.lines, last); number++) {
    const item = known.has(number) ? null : itemOn(text.line(number))
    if (!item) continue
    const list = listOf(text, item)
    for (const { line } of list) known.add(line.number)
    lists.push(list)
  }
  return lists
}

export function listOf(text: Lines, item: NumberedItem): NumberedItem[] {
  const above = [...itemsFrom(text, item, -1)].reverse()
  return [...above, item, ...itemsFrom(text, item, 1)]
}

/**
 * The items after (`step` 1) or before (`step` -1) an item in its list. Skips nested lists and
 * empty lines. A quote ends the list, unless it is indented and so belongs to an item.
 */
function* itemsFrom(text: Lines, { line, at }: NumberedItem, step: 1 | -1) {
  const depth = at - line.from
  const ownQuote = lineStartOf(line.text).quote
  for (let next = line.number + step; next >= 1 && next <= text.lines; next += step) {
    const other = text.line(next)
    const { quote, indent } = lineStartOf(other.text)
    if (other.text.trim() === '') continue
    if (quote !== ownQuote && !/^\s/.test(other.text)) return
    if (quote.length + indent.length > depth) continue
    const item = itemOn(other)
    if (!item || item.at - other.from < depth) return
    yield item
  }
}

export function isCounted(list: readonly NumberedItem[]): boolean {
  return isPlainNumbering(list.map(({ number }) => number))
}

/**
 * Replaces whole markers such as "2. ". If only the digits were replaced, they would stay in the text when somebody else
 * deletes the marker at the same time.
 */
export function numbersFromOne(list: readonly NumberedItem[]): TextEdit[] {
  return list.flatMap(({ line, at, number }, index) => {
    const [marker = ''] = /^\d+[.)][ \t]/.exec(line.text.slice(at - line.from)) ?? []
    const insert = marker.replace(/^\d+/, `${index + 1}`)
    return number === index + 1 ? [] : [{ from: at, to: at + marker.length, insert }]
  })
}
