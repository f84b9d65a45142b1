import { type Inline, MARK_BIT, type RawReason } from '../document'
import { type InlineToken, isMarkToken, isTextToken, textToken } from '../lexing/inlineTokens'
import { lexBlocks, lexInline } from '../lexing/lexer'
import { UNREAD } from '../lexing/noteTokenizer'
import { pairedTokens } from '../lexing/pairedTokens'
import { tidyInlines } from '../tidyInlines'
import { readReferences } from './whiteSpaceReferences'

type InlineReadState = {
  /** The first reason why the text can't be read as `Inline` nodes, or null. */
  unsupported: RawReason | null
  tableCell: boolean
  tagsAsText: boolean
}

export type InlineReadOptions = {
  tableCell?: boolean
  /** Reads "<sighs>" as words, as the editor shows it. */
  tagsAsText?: boolean
  /** Keeps the indentation of lines in a paragraph, which Markdown ignores and the editor shows. */
  keepsIndents?: boolean
}

type ParagraphLines = { lines: Inline[][] } | { unsupported: RawReason }

export function newInlineReadState({
  tableCell = false,
  tagsAsText = false,
}: InlineReadOptions = {}): InlineReadState {
  return { unsupported: null, tableCell, tagsAsText }
}

export function parseInlineText(
  text: string,
  options: InlineReadOptions = {},
): { nodes: Inline[]; state: InlineReadState } {
  const state = newInlineReadState(options)
  const source = state.tableCell ? text.replaceAll('\\|', '|') : text
  return { nodes: inlineFromTokens(lexedOrNothing(source, state), state), state }
}

export function inlineFromTokens(tokens: InlineToken[], state: InlineReadState): Inline[] {
  return tidyInlines(readTokens(pairedTokens(tokens), state, 0))
}

export function paragraphLinesOf(
  token: InlineToken,
  options: InlineReadOptions = {},
): ParagraphLines {
  if (!token.tokens) {
    return { lines: [token.text ? [{ type: 'text', text: token.text }] : []] }
  }
  const lines: Inline[][] = []
  for (const line of splitOnBreaks(token.tokens)) {
    const state = newInlineReadState(options)
    lines.push(inlineFromTokens(line, state))
    if (state.unsupported) return { unsupported: state.unsupported }
  }
  return { lines }
}

export function splitOnBreaks(tokens: readonly InlineToken[]): InlineToken[][] {
  let line: InlineToken[] = []
  const lines = [line]
  for (const token of tokens) {
    const isBreak = token.type === 'br'
    if (!isBreak && !(isTextToken(token) && token.raw.includes('\n'))) {
      line.push(token)
      continue
    }
    const [first = '', ...others] = token.raw.split('\n')
    if (first) line.push(textToken(first))
    for (const piece of others) {
      line = []
      lines.push(line)
      // Indentation after a line break isn't part of a paragraph's text.
      if (piece && !isBreak) line.push(textToken(piece))
    }
  }
  return lines
}

/** Reads the lines of one paragraph. Null if the text contains more, such as a list or HTML. */
export function readParagraphRun(text: string): Inline[][] | null {
  let tokens: InlineToken[]
  try {
    tokens = lexBlocks(text)
  } catch {
    return null
  }
  if (tokens.length === 0) return null
  const lines: Inline[][] = []
  for (const token of tokens) {
    if (token.type !== 'paragraph' && token.type !== 'text') return null
    const read = paragraphLinesOf(token)
    if ('unsupported' in read) return null
    for (const line of read.lines) lines.push(line)
  }
  return lines
}

function lexedOrNothing(text: string, state: InlineReadState): InlineToken[] {
  try {
    return lexInline(text)
  } catch {
    state.unsupported = 'other'
    return []
  }
}

/** Expects tokens whose marks are already paired. */
function readTokens(tokens: InlineToken[], state: InlineReadState, markBits: number): Inline[] {
  const nodes: Inline[] = []
  for (const token of tokens) {
    for (const node of readToken(token, state, markBits)) nodes.push(node)
  }
  return nodes
}

function readToken(token: InlineToken, state: InlineReadState, markBits: number): Inline[] {
  if (isMarkToken(token)) {
    const children = readTokens(token.tokens, state, markBits | MARK_BIT[token.type])
    if (token.type === 'underline') return [{ type: 'underline', children }]
    return [{ type: 'highlight', color: token.color, children }]
  }
  switch (token.type) {
    case 'text':
      // Uses the raw text, because the lexer has decoded references such as "&#65;" in `text`.
      return token.tokens
        ? readInside(token, state, markBits)
        : [{ type: 'text', text: readReferences(token.raw, state) }]
    case 'escape':
      return [{ type: 'text', text: token.text ?? '' }]
    case 'strong':
    case 'em':
    case 'del':
      return [{ type: token.type, children: readInside(token, state, markBits) }]
    case 'codespan':
      return [{ type: 'code', text: token.text ?? '' }]
    case 'checkbox':
      return []
    case 'link': {
      // The text of a bare address is the address itself, which contains no formatting.
      const children = token.raw.startsWith('[')
        ? readInside(token, state, markBits)
        : readTokens(token.tokens ?? [], state, markBits)
      return [{ type: 'link', href: token.href ?? '', ...titleOf(token), children }]
    }
    case 'image': {
      const alt = (token.text ?? '').replace(/\\([!-/:-@[-`{-~])/g, '$1')
      return [{ type: 'image', src: token.href ?? '', alt, ...titleOf(token) }]
    }
    case 'html':
      if (state.tableCell && token.raw === '<br>') return [{ type: 'break' }]
      if (state.tagsAsText) return [{ type: 'text', text: token.raw }]
      state.unsupported ??= 'raw-html'
      return []
    case 'br':
    case UNREAD:
      state.unsupported ??= 'other'
      return []
    default:
      return token.tokens
        ? readInside(token, state, markBits)
        : [{ type: 'text', text: token.text ?? token.raw }]
  }
}

function readInside(token: InlineToken, state: InlineReadState, markBits: number): Inline[] {
  return readTokens(pairedTokens(token.tokens ?? [], markBits), state, markBits)
}

function titleOf({ title }: InlineToken): { title?: string } {
  return title ? { title } : {}
}
