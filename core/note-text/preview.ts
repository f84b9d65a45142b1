import { collapseWhitespace, isBlank } from '../ids/textFolding'
import { cutText } from '../values/cutText'
import type { BlockToken } from './lexing/blockTokens'
import { lexBlocks } from './lexing/lexer'
import { isPlainNumbering } from './listNumbers'
import { plainText, textOfTokens } from './plainText'
import { splitOnBreaks } from './reading/inlineReader'
import { tableRowsTooWide } from './reading/tableRows'
import { TYPED_NUMBER, TYPED_QUOTE_MARKER } from './typedStarts'

type NoteText = string | null | undefined

/** Previews are cut to this length, so only the beginning of a longer text is parsed. */
const MAX_PREVIEW_LENGTH = 300
const MAX_LINE_LENGTH = 10_000
/** How much of a note to parse. Goes on to the next length only if there is too little text so far. */
const READ_LENGTHS = [2.5, 25, 50].map((times) => times * MAX_PREVIEW_LENGTH)

/** A line of plain text, a heading or a list item whose meaning doesn't depend on other lines. */
const SIMPLE_LINE =
  /^(?:#{1,6} |[-*+] (?:\[[ xX]\] )?)?(?=[a-z\u0080-\uffff])(?!.*(?:[|\r]|\]\[|#$))/i

/** Markers that aren't closed on the same line but may be on a later one. */
const MAY_CONTINUE = /[*`~<[]|__/

/** The beginning of a note as one plain line. */
export function markdownToPreviewText(text: NoteText): string {
  return asPreview(firstLines(text))
}

export function markdownPreviewSplit(text: NoteText): { first: string; rest: string } {
  const [first = '', ...rest] = firstLines(text)
  return { first: asPreview([first]), rest: asPreview(rest) }
}

export function markdownFirstMeaningfulLine(text: NoteText): string {
  return asPreview(firstLines(text, 0).slice(0, 1))
}

function asPreview(lines: readonly string[]): string {
  const words = lines.join(' ')
  return words.length > MAX_PREVIEW_LENGTH
    ? `${cutText(words, MAX_PREVIEW_LENGTH).trimEnd()}…`
    : words
}

/** The first line with text, and enough of the following lines for `length` characters. */
function firstLines(text: NoteText, length = MAX_PREVIEW_LENGTH): string[] {
  if (!text) return []
  const simple = simpleLines(text, length)
  if (simple) return simple
  const source = withoutEmbeddedFiles(text)
  let lines: string[] = []
  for (const readLength of READ_LENGTHS) {
    const beginning = beginningOf(source, readLength)
    lines = withWords(linesOfBlocks(lexedOrWords(beginning)))
    if (isEnough(lines, length) || beginning.length === source.length) break
  }
  return lines
}

function withWords(lines: readonly string[]): string[] {
  return lines.map(collapseWhitespace).filter((line) => !isBlank(line))
}

function isEnough([, ...rest]: readonly string[], length: number): boolean {
  return rest.length > 0 && rest.join(' ').length > length
}

/** A fast path for simple lines. Null if the text has to be parsed as blocks, which is several times slower. */
function simpleLines(text: string, length: number): string[] | null {
  const lines: string[] = []
  let lengthAfterFirst = 0
  for (let start = 0; start < text.length && (lines.length < 2 || lengthAfterFirst <= length); ) {
    const lineFeed = text.indexOf('\n', start)
    const end = lineFeed === -1 ? text.length : lineFeed
    const line = text.slice(start, Math.min(end, start + MAX_LINE_LENGTH))
    const prefix = SIMPLE_LINE.exec(line)?.[0]
    if (prefix === undefined && line !== '') return null
    const words = collapseWhitespace(plainText(line.slice(prefix?.length)))
    if (MAY_CONTINUE.test(words)) return null
    if (!isBlank(words)) {
      if (lines.length > 0) lengthAfterFirst += words.length
      lines.push(words)
    }
    start = end + 1
  }
  return lines
}

/** To keep paired markers together, cuts at the end of a line, unless the line is very long. */
function beginningOf(text: string, length: number): string {
  const lineFeed = text.indexOf('\n', length)
  return text.slice(0, Math.min(lineFeed === -1 ? text.length : lineFeed, length + MAX_LINE_LENGTH))
}

/** Images pasted from other programs can be embedded as a million characters. */
export function withoutEmbeddedFiles(text: string): string {
  const isLong = text.length > MAX_LINE_LENGTH && text.includes('(data:')
  return isLong ? text.replace(/\(data:[^\s)]*/g, '(data:') : text
}

function lexedOrWords(text: string): BlockToken[] {
  const source = text.replace(/\r\n?/g, '\n')
  try {
    return lexBlocks(source)
  } catch {
    return [{ type: 'text', raw: source, text: source }]
  }
}

function linesOfBlocks(tokens: readonly BlockToken[]): string[] {
  return tokens.flatMap(linesOfBlock)
}

function linesOfBlock(token: BlockToken): string[] {
  const { type, raw, text = raw, tokens } = token
  switch (type) {
    case 'space':
    case 'hr':
    case 'checkbox':
      return []
    case 'heading':
    case 'paragraph':
    case 'text':
      return tokens ? splitOnBreaks(tokens).map(textOfTokens) : text.split('\n')
    case 'list':
      return linesOfList(token)
    case 'blockquote':
      return withTypedStart(raw, TYPED_QUOTE_MARKER, linesOfBlocks(tokens ?? []))
    case 'table':
      return linesOfTable(token)
    case 'code':
      return isRealCodeBlock(token) ? text.split('\n') : raw.split('\n')
    case 'html':
      return plainText(raw).split('\n')
    default:
      return raw.split('\n')
  }
}

function linesOfTable({ raw, header = [], rows = [] }: BlockToken): string[] {
  if (tableRowsTooWide(raw, header.length)) return raw.split('\n').map(plainText)
  return [header, ...rows].map((cells) => cells.map((cell) => textOfTokens(cell.tokens)).join(' '))
}

/** Puts back a start such as "24. " or ">" that was parsed as a marker but belongs to the text. */
function withTypedStart(raw: string, start: RegExp, [first = '', ...rest]: string[]): string[] {
  return [(start.exec(raw)?.[0] ?? '') + first, ...rest]
}

/** By Markdown's rules, "~~~ SALE ~~~" begins a code block, but nobody means that. */
export function isRealCodeBlock({ codeBlockStyle, lang = '', raw }: BlockToken): boolean {
  return codeBlockStyle === 'indented' || (!lang.includes('~') && raw.includes('\n'))
}

function linesOfList({ items = [], ordered }: BlockToken): string[] {
  // A single item is more likely a line of text, such as "24. December", so it keeps its number.
  const isLine = items.length === 1 && items[0]?.tokens.length !== 0
  const isClearlyList =
    !isLine && (!ordered || isPlainNumbering(items.map(({ raw }) => Number.parseInt(raw, 10))))
  return items.flatMap((item) => {
    const lines = linesOfBlocks(item.tokens)
    if (/^\[[ xX]\]\s*$/.test(lines[0] ?? '')) lines.shift()
    return isClearlyList ? lines : withTypedStart(item.raw, TYPED_NUMBER, lines)
  })
}
