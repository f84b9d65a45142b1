import type { Block, Inline, ParseWarning, RawReason } from '../document'
import type { BlockToken, CellToken } from '../lexing/blockTokens'
import { isBlankBlock, needsBlankLineBetween } from '../separators'
import { TYPED_QUOTE_MARKER } from '../typedStarts'
import {
  type InlineReadOptions,
  inlineFromTokens,
  newInlineReadState,
  paragraphLinesOf,
  parseInlineText,
} from './inlineReader'
import { convertList } from './listReader'
import { type Segment, segmentsOf } from './segments'
import { tableRowsTooWide } from './tableRows'

export type Reading = {
  blocks: Block[]
  warnings: ParseWarning[]
  /** The source line on which each block begins, counted from 1. */
  lines: number[]
}

type BlockOnLine = { block: Block; line: number }

export function assembleBlocks(
  tokens: readonly BlockToken[],
  options: InlineReadOptions = {},
): Reading {
  const warnings: ParseWarning[] = []
  const onLines: BlockOnLine[] = []
  for (const segment of segmentsOf(tokens)) {
    if (segment.kind === 'empty') {
      for (let index = 0; index < segment.count; index++) {
        onLines.push({ block: emptyLine(), line: segment.line + index })
      }
    } else {
      const onLoose = () => warnings.push({ kind: 'loose-list', line: segment.line })
      for (const block of blocksOf(segment, options, onLoose)) onLines.push(block)
    }
  }
  return { warnings, ...dropSeparatorLines(onLines) }
}

/** Drops the empty line between two blocks if Markdown needs one there, because `writer.ts` adds it again. */
function dropSeparatorLines(onLines: readonly BlockOnLine[]): Pick<Reading, 'blocks' | 'lines'> {
  const blocks: Block[] = []
  const lines: number[] = []
  let last: Block | undefined
  let blankCount = 0
  let firstBlankLine = 0
  const keepBlankLines = (count: number) => {
    for (let index = 0; index < count; index++) {
      blocks.push(emptyLine())
      lines.push(firstBlankLine + index)
    }
    blankCount = 0
  }
  for (const { block, line } of onLines) {
    if (isBlankBlock(block)) {
      if (blankCount === 0) firstBlankLine = line
      blankCount++
      continue
    }
    const isSeparated = blankCount > 0 && last !== undefined && needsBlankLineBetween(last, block)
    keepBlankLines(isSeparated ? blankCount - 1 : blankCount)
    blocks.push(block)
    lines.push(line)
    last = block
  }
  keepBlankLines(blankCount)
  return { blocks, lines }
}

function emptyLine(): Block {
  return { type: 'paragraph', children: [] }
}

type BlockSegment = Extract<Segment, { kind: 'block' }>

function blocksOf(
  segment: BlockSegment,
  options: InlineReadOptions,
  onLoose: () => void,
): BlockOnLine[] {
  const { token, body, line } = segment
  const isTags = token.type === 'html' && options.tagsAsText
  if (token.type !== 'paragraph' && token.type !== 'text' && !isTags) {
    return [{ block: blockOf(segment, options, onLoose), line }]
  }
  const read = isTags
    ? { lines: body.split('\n').map((words) => parseInlineText(words, options).nodes) }
    : paragraphLinesOf(token, options)
  if ('unsupported' in read) return [{ block: raw(read.unsupported, body), line }]
  const typedLines = options.keepsIndents && !isTags ? body.split('\n') : []
  return read.lines.map((words, index) => {
    const indent = typedLines[index]?.match(/^[ \t]+/)?.[0]
    const children: Inline[] = indent ? [{ type: 'text', text: indent }, ...words] : words
    return { block: { type: 'paragraph', children }, line: line + index }
  })
}

function blockOf(
  { token, body }: BlockSegment,
  options: InlineReadOptions,
  onLoose: () => void,
): Block {
  switch (token.type) {
    case 'heading':
      return headingOf(token, body, options)
    case 'code':
      return { type: 'code', lang: token.lang ?? '', text: codeText(token) }
    case 'blockquote': {
      const lines = TYPED_QUOTE_MARKER.test(body) ? null : quoteLines(token)
      return lines ? { type: 'quote', lines } : raw('complex-blockquote', body)
    }
    case 'list': {
      const list = convertList(token, onLoose)
      return 'unsupported' in list ? raw(list.unsupported, body) : list
    }
    case 'table':
      return tableOf(token, body, options)
    case 'hr':
      return raw('thematic-break', body)
    case 'def':
      return raw('link-definition', body)
    case 'html':
      return raw('raw-html', body)
    default:
      return raw('other', body)
  }
}

function raw(reason: RawReason, source: string): Block {
  return { type: 'raw', reason, source }
}

function headingOf(token: BlockToken, body: string, options: InlineReadOptions): Block {
  const read = paragraphLinesOf(token, options)
  if ('unsupported' in read) return raw(read.unsupported, body)
  const [children = [], ...others] = read.lines
  if (others.length > 0) return raw('other', body)
  return { type: 'heading', level: token.depth ?? 1, children }
}

/** The lexer adds a line break at the end of some code. */
function codeText({ text = '', codeBlockStyle }: BlockToken): string {
  if (codeBlockStyle === 'indented') return text.replace(/(?<!\n)\n+$/, '')
  return text.endsWith('\n') ? text.slice(0, -1) : text
}

/** The lines of a quote. Null if it contains other blocks, or text that can't be represented, such as HTML. */
function quoteLines(token: BlockToken): Inline[][] | null {
  const tokens = token.tokens ?? []
  const lines: Inline[][] = []
  for (const segment of segmentsOf(tokens)) {
    if (segment.kind === 'empty') {
      for (let index = 0; index < segment.count; index++) lines.push([])
      continue
    }
    const { type } = segment.token
    if (type !== 'paragraph' && type !== 'text') return null
    const read = paragraphLinesOf(segment.token)
    if ('unsupported' in read) return null
    for (const line of read.lines) lines.push(line)
  }
  return lines.length > 0 ? lines : [[]]
}

function tableOf(token: BlockToken, body: string, options: InlineReadOptions): Block {
  const { header = [], rows = [], align = [] } = token
  if (tableRowsTooWide(body, header.length)) return raw('other', body)
  const state = newInlineReadState({ ...options, tableCell: true })
  const readCells = (cells: CellToken[]) =>
    cells.map((cell) => inlineFromTokens(cell.tokens, state))
  const table: Block = { type: 'table', header: readCells(header), rows: rows.map(readCells) }
  if (state.unsupported) return raw(state.unsupported, body)
  return align.some((side) => side !== null) ? { ...table, align } : table
}
