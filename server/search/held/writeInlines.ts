import { MARK_BIT } from '@fendles/core/note-text/document'
import { type InlineToken, isMarkToken } from '@fendles/core/note-text/lexing/inlineTokens'
import { pairedTokens } from '@fendles/core/note-text/lexing/pairedTokens'
import { lengthOf, lengthOfAll, openingLength } from '@fendles/core/note-text/lexing/tokenLengths'
import { lexMarkdownInlineSourceReadOnly } from '@fendles/core/note-text/reader'
import { piecesAtReferences } from '@fendles/core/note-text/reading/whiteSpaceReferences'
import { OBJECT_CHARACTER } from '@fendles/core/note-text/reading/wordMap'
import { type Draft, throwUnmapped } from './draft'

type Context = { tableCell?: boolean }
/** `markBits` says which marks the text is inside: underline, highlight or both. */
type Level = { tableCell: boolean; markBits: number }

/** Writes the text of the current line or table cell without Markdown markers. */
export function writeInlineText(draft: Draft, context?: Context): void {
  writeInlineTokens(draft, lexMarkdownInlineSourceReadOnly(draft.rest) ?? throwUnmapped(), context)
}

export function writeInlineTokens(
  draft: Draft,
  tokens: InlineToken[] = [],
  { tableCell = false }: Context = {},
): void {
  const level = { tableCell, markBits: 0 }
  for (const line of linesOf(tokens)) writePaired(draft, pairedTokens(line), level)
}

/** Splits tokens into lines, because formatting never continues on the next line. */
function linesOf(tokens: readonly InlineToken[]): InlineToken[][] {
  let line: InlineToken[] = []
  const lines = [line]
  for (const token of tokens) {
    line.push(token)
    if (token.type !== 'br') continue
    line = []
    lines.push(line)
  }
  return lines
}

function writePaired(draft: Draft, tokens: readonly InlineToken[], level: Level): void {
  for (const token of tokens) {
    // The lexer drops white space at the beginning of a line.
    if (!draft.rest.startsWith(token.raw)) draft.dropMatch(/^[ \t]+/)
    if (!draft.rest.startsWith(token.raw)) throwUnmapped()
    draft.within(lengthOf(token), () => writeToken(draft, token, level))
  }
}

function writeToken(draft: Draft, token: InlineToken, level: Level): void {
  const { type, raw, href = '', tokens = [] } = token
  // In a bare address, characters such as "_" aren't markers.
  const isAddress = type === 'link' && !raw.startsWith('[')
  const writeInside = () =>
    writePaired(draft, isAddress ? tokens : pairedTokens(tokens, level.markBits), level)
  if (isMarkToken(token)) {
    const markBits = level.markBits | MARK_BIT[token.type]
    draft.drop(openingLength(token))
    writePaired(draft, tokens, { ...level, markBits })
    draft.drop()
    return
  }
  switch (type) {
    case 'text':
      for (const { raw: written, shown } of piecesAtReferences(raw, level)) {
        if (written === shown) draft.keep(written.length)
        else draft.replace(written.length, shown)
      }
      return
    case 'escape':
      draft.drop(1)
      draft.keep()
      return
    case 'strong':
    case 'em':
    case 'del':
      draft.drop(openingLength(token))
      writeInside()
      draft.drop()
      return
    case 'codespan':
      writeCodeSpan(draft, level)
      return
    case 'link':
      draft.drop(openingLength(token))
      draft.annotate({ kind: 'link', target: href }, writeInside)
      draft.drop()
      return
    case 'image':
      draft.drop('!['.length)
      draft.annotate({ kind: 'image', target: href }, () => {
        if (tokens.length === 0) draft.add(OBJECT_CHARACTER)
        else draft.within(lengthOfAll(tokens), () => keepUnescaped(draft, /(\\[!-/:-@[-`{-~])/))
      })
      draft.drop()
      return
    case 'br':
      draft.keep()
      return
    case 'html':
      if (!level.tableCell || raw !== '<br>') throwUnmapped()
      draft.drop()
      draft.add('\n')
      return
    default:
      throwUnmapped()
  }
}

function writeCodeSpan(draft: Draft, { tableCell }: Level): void {
  const ticks = /^`+/.exec(draft.rest)?.[0].length ?? throwUnmapped()
  draft.drop(ticks)
  draft.within(draft.rest.length - ticks, () => {
    if (tableCell) keepUnescaped(draft, /(\\\|)/)
    else draft.keep()
  })
  draft.drop()
}

/**
 * Keeps the text without the backslashes of escaped characters. `escaped` needs a capturing group, so that `split` also
 * returns its matches.
 */
function keepUnescaped(draft: Draft, escaped: RegExp): void {
  draft.rest.split(escaped).forEach((text, index) => {
    const backslashes = index % 2
    draft.drop(backslashes)
    draft.keep(text.length - backslashes)
  })
}
