import type { BlockToken } from '@fendles/core/note-text/lexing/blockTokens'
import { analysisOf, lexMarkdownSourceReadOnly } from '@fendles/core/note-text/reader'
import { type Draft, throwUnmapped } from './draft'
import type { HeldBlockKind } from './heldText'
import { writeInlineText, writeInlineTokens } from './writeInlines'
import { writeTable } from './writeTable'

const MARKER = String.raw`[ \t]*(?:[-+*]|\d{1,9}[.)])`
/** Matches "- ", "1. " and "- [ ] ", even if several lists begin on the same line: "- 1. ". */
const ITEM_START = new RegExp(
  String.raw`^(?:${MARKER}[ \t])*${MARKER}(?:[ \t]+\[[ xX]\](?:[ \t]|$)|[ \t]|$)`,
)
const QUOTE_START = /^[ \t]{0,3}>[ \t]?/

/**
 * Writes Markdown as readable text without its markers. Blocks that can't be converted are written
 * unchanged.
 */
export function writeMarkdown(draft: Draft): void {
  // The lexer gives null if its tokens don't cover the whole text, such as the white space at the end.
  const tokens =
    lexMarkdownSourceReadOnly(draft.rest) ?? lexMarkdownSourceReadOnly(draft.rest.trimEnd())
  if (!tokens || isOneRawBlock(draft.rest)) {
    writeLines(draft, 'raw')
    return
  }
  for (const token of tokens) {
    const { length } = token.raw
    const isMapped = draft.attempt(() => draft.within(length, () => writeBlock(draft, token)))
    if (!isMapped) draft.within(length, () => writeLines(draft, 'raw'))
  }
  draft.block('separator', () => draft.keep())
}

export function writeLines(draft: Draft, kind: HeldBlockKind): void {
  draft.blockOfEachLine(kind, /([\r\n]+)/, () => draft.keep())
}

function isOneRawBlock(text: string): boolean {
  const [first, ...others] = analysisOf(text).doc.blocks
  return first?.type === 'raw' && others.length === 0
}

function writeBlock(draft: Draft, token: BlockToken): void {
  if (token.type === 'space') {
    draft.block('separator', () => draft.keep())
    return
  }
  // Text that the Markdown reader leaves unparsed must also be shown unparsed here.
  if (analysisOf(token.raw).doc.blocks.some(({ type }) => type === 'raw')) throwUnmapped()
  switch (token.type) {
    case 'paragraph':
    case 'text':
      draft.blockOfEachLine('paragraph', /(\n)/, () => {
        writeInlineTokens(draft, token.tokens)
        draft.keepMatch(/^[ \t\n]+/)
      })
      return
    case 'heading':
      writeHeading(draft, token)
      return
    case 'list':
      writePrefixedLines(draft, 'list_item', ITEM_START)
      return
    case 'blockquote':
      writePrefixedLines(draft, 'quote', QUOTE_START)
      return
    case 'code':
      if (token.codeBlockStyle === 'indented') writeIndentedCode(draft)
      else writeFencedCode(draft)
      return
    case 'table':
      writeTable(draft, token.header?.length ?? 0)
      return
    default:
      throwUnmapped()
  }
}

function writeHeading(draft: Draft, { tokens }: BlockToken): void {
  if (draft.dropMatch(/^[ \t]{0,3}#{1,6}(?:[ \t]|(?=\n)|$)/)) {
    draft.block('heading', () => {
      draft.keepMatch(/^[ \t]+/)
      writeInlineTokens(draft, tokens)
      draft.keepMatch(/^[ \t]+/)
      draft.dropMatch(/^#+/)
      draft.keepMatch(/^[ \t]*\n?/)
    })
    return
  }
  const lineEnd = () => draft.block('separator', () => draft.keepMatch(/^\n/))
  draft.block('heading', () => writeInlineTokens(draft, tokens))
  lineEnd()
  draft.dropMatch(/^[ \t]*(?:=+|-+)[ \t]*/)
  lineEnd()
}

function writePrefixedLines(draft: Draft, kind: HeldBlockKind, prefix: RegExp): void {
  draft.eachLine((line) => {
    if (!draft.dropMatch(prefix) && line.trim() !== '') throwUnmapped()
    draft.block(kind, () => writeInlineText(draft))
  })
}

function writeFencedCode(draft: Draft): void {
  const fence = /^[ \t]{0,3}(`{3,}|~{3,})/.exec(draft.rest)?.[1] ?? throwUnmapped()
  draft.dropMatch(/^[^\n]*\n?/)
  const code = draft.rest
  const lastLine = code.lastIndexOf('\n', code.length - 2) + 1
  const closing = /^[ \t]{0,3}(`+|~+)[ \t]*\n?$/.exec(code.slice(lastLine))?.[1]
  draft.block('code', () => draft.keep(closing?.startsWith(fence) ? lastLine : code.length))
  draft.dropMatch(/^[^\n]+/)
  draft.block('separator', () => draft.keep())
}

function writeIndentedCode(draft: Draft): void {
  draft.block('code', () => {
    while (draft.rest !== '') {
      if (!draft.dropMatch(/^(?: {4}|\t)/) && !draft.rest.startsWith('\n')) throwUnmapped()
      draft.keepMatch(/^[^\n]*\n?/)
    }
  })
}
