import { addressEnd } from './addressEnd'

const ADDRESS_START = /https?:\/\/(?=[^\s/\\])/gi

/** In Markdown, the backslashes in "http\:\/\/" have no effect. */
const PROTOCOL = String.raw`https?\\?:(?:\\?/){2}`
/**
 * What the address of a Markdown link can begin with, such as "mailto:". Browsers also open "https:/example.com". In a
 * quote, the line above can end with "](".
 */
const LINK_PROTOCOL = String.raw`(?=[a-z/\\])(?<=\]\([\s>]*<?)(?:[a-z][a-z\d+.-]*\\?:[/\\]*|[/\\]{2,})`
/** The same in "<mailto:ann@example.com>" and "[1]: mailto:ann@example.com". */
const BARE_PROTOCOL = String.raw`(?=[hmt])(?<=<|\]:\s*)(?:https?|mailto|tel)\\?:[/\\]*`
/** Also finds what people can open but the server doesn't read, such as "www.example.com" and e-mail links. */
export const LINK_START = new RegExp(
  String.raw`(?:(?:${PROTOCOL}|${LINK_PROTOCOL}|${BARE_PROTOCOL})(?:www\.)*|(?<![a-z\d])(?:www\.)+)(?=[^\s/])`,
  'gi',
)

/** How the editor writes tabs, spaces at the edges of a line, and line breaks in table cells. */
const WRITTEN_SPACE = /&#(?:9|10|13|32);/g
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

export function* addressRanges(
  text: string,
  starts = ADDRESS_START,
): Generator<{ start: number; end: number }> {
  const lineWithAddress = new RegExp(`^.*(?:${starts.source}).*`, 'gim')
  for (const { 0: written, index: lineStart } of text.matchAll(lineWithAddress)) {
    const line = written.replace(WRITTEN_SPACE, (reference) => ' '.repeat(reference.length))
    // In a table row, every "|" ends an address.
    const parts = TABLE_ROW.test(line) ? line.matchAll(TABLE_CELL) : [{ 0: line, index: 0 }]
    for (const { 0: words, index } of parts) {
      const offset = lineStart + index
      for (const { start, end } of rangesInLine(words, starts)) {
        yield { start: offset + start, end: offset + end }
      }
    }
  }
}

function* rangesInLine(
  line: string,
  addressStarts: RegExp,
): Generator<{ start: number; end: number }> {
  const starts = new RegExp(addressStarts)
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
