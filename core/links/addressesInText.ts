import { addressEnd } from './addressEnd'

const ADDRESS_START = /https?:\/\/(?=[^\s/])/gi
const LINE_WITH_ADDRESS = /^.*https?:\/\/.*/gim
const TABLE_ROW = /^[\s>]*\|/
const TABLE_CELL = /[^|]+/g

export function* addressesInText(text: string): Generator<string> {
  for (const { start, end } of addressRanges(text)) yield text.slice(start, end)
}

export function replaceAddresses(text: string, change: (address: string) => string): string {
  let changed = ''
  let position = 0
  for (const { start, end } of addressRanges(text)) {
    changed += text.slice(position, start) + change(text.slice(start, end))
    position = end
  }
  return changed + text.slice(position)
}

export function* addressRanges(text: string): Generator<{ start: number; end: number }> {
  for (const line of text.matchAll(LINE_WITH_ADDRESS)) {
    // In a table row, every "|" ends an address.
    const parts = TABLE_ROW.test(line[0])
      ? line[0].matchAll(TABLE_CELL)
      : [{ 0: line[0], index: 0 }]
    for (const { 0: words, index } of parts) {
      const offset = line.index + index
      for (const { start, end } of rangesInLine(words)) {
        yield { start: offset + start, end: offset + end }
      }
    }
  }
}

function* rangesInLine(line: string): Generator<{ start: number; end: number }> {
  const starts = new RegExp(ADDRESS_START)
  for (let found = starts.exec(line); found; found = starts.exec(line)) {
    const start = found.index
    const wholeEnd = addressEnd(line, start)
    const end = wholeEnd - closingMarkLength(line, start, wholeEnd)
    if (end > starts.lastIndex) yield { start, end }
    starts.lastIndex = Math.max(end, starts.lastIndex)
  }
}

/** An address may end in "==" or "_", but in "==see https://example.com==" the last "==" ends a highlight. */
function closingMarkLength(line: string, start: number, end: number): number {
  const mark = /(?:==|\+\+|_{1,3})$/.exec(line.slice(end - 3, end))?.[0]
  const opening = mark === undefined ? -1 : line.lastIndexOf(mark, start - 1)
  if (mark === undefined || opening < 0) return 0
  const isOpen =
    !/[\p{L}\p{N}]/u.test(line.charAt(opening - 1)) && /\S/.test(line.charAt(opening + mark.length))
  return isOpen ? mark.length : 0
}
