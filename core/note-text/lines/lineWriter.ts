import { type Inline, mdEqual } from '../document'
import { demoteMarks, isMark, markNode } from '../marks/markNodes'
import { pairMarks } from '../marks/pairMarks'
import { parseInlineText } from '../reading/inlineReader'
import { someInline } from '../someInline'
import { tidyInlines } from '../tidyInlines'
import { mayContainAddress, withAddressesAsLinks } from './bareAddresses'
import { readsBackAs, type WrittenLine, writeCarefully } from './carefulLine'
import { withLineReferences } from './escapeText'
import { inlineKey } from './inlineKey'
import { protectEdges, spellLine } from './inlineWriter'
import { containsMarks } from './pairingRuns'
import { hasMarkdownCharacters, isPlainMarked, isPlainText } from './plainLines'
import { contextKey, type WriteContext } from './writeContext'
import { writerMemo } from './writerMemory'

const lineMemo = writerMemo<WrittenLine>(400_000, ({ text }) => text.length)

export class UnwritableLineError extends Error {
  override name = 'UnwritableLineError'
}

/**
 * Writes a line so that it parses back to the same nodes. If that isn't possible, `reads` or `inexact` is set in the
 * result.
 */
export function writeLine(line: Inline[], context: WriteContext): WrittenLine {
  const written = writeOrChange(line, context)
  if (context.exact && (written.reads || written.inexact)) {
    throw new UnwritableLineError('The line would be parsed as something else')
  }
  return written
}

function writeOrChange(line: Inline[], context: WriteContext): WrittenLine {
  if (context.trusted) return { text: trustedText(line, context), open: 0 }
  // Tabs and leading or trailing spaces are written as "&#9;" or "&#32;". If the parser wouldn't
  // recognize a web address next to these codes, the address is written as a "[…](…)" link.
  const linked = hasTabOrEdgeSpace(line) ? withAddressesAsLinks(line) : line
  const written = writeTidyLine(tidyInlines(linked), context)
  const finished = { ...written, text: finish(written.text, context) }
  return linked === line || finished.reads ? finished : { ...finished, reads: linked }
}

function trustedText(line: Inline[], context: WriteContext): string {
  const [only] = line
  if (!only) return ''
  if (line.length === 1 && only.type === 'text' && !hasMarkdownCharacters(only.text)) {
    return finish(only.text.replaceAll('\t', '&#9;'), context)
  }
  return plainSpelling(line, context)
}

function plainSpelling(line: Inline[], context: WriteContext): string {
  return spellLine(line, { context, mode: 'minimal', style: 'star' }).text
}

/** Whether the line stays the same when written and parsed. */
export function lineWritesBack(nodes: Inline[]): boolean {
  const line = tidyInlines(nodes)
  const [only] = line
  if (!only || isPlainMarked(line)) return true
  const { text, reads, inexact } = writeLine(line, {})
  if (reads || inexact) return false
  const isAddressText = line.length === 1 && only.type === 'text' && mayContainAddress(only.text)
  return !isAddressText || readsBackAs(text, line, {})
}

export function linksOnceWritten(nodes: Inline[]): string[] {
  const line = tidyInlines(nodes)
  if (line.length === 0) return []
  return linkTargets(parseInlineText(writeLine(line, {}).text).nodes)
}

export function renderInlines(nodes: Inline[], context: WriteContext = {}): string {
  return writeLine(nodes, context).text
}

function writeTidyLine(line: Inline[], context: WriteContext): WrittenLine {
  const [only] = line
  if (!only) return { text: '', open: 0 }
  if (line.length === 1 && only.type === 'text' && isPlainText(only.text)) {
    const written = plain(only.text)
    if (!containsMarks(written.text)) return written
  }
  if (isPlainMarked(line)) return { text: plainSpelling(line, context), open: 0 }
  const asWords = someInline(line, isMark) ? markedWords(line) : null
  if (asWords !== null) return plain(asWords)
  const key = only.type === 'text' && line.length === 1 ? `\u0001${only.text}` : inlineKey(line)
  return lineMemo.remember(contextKey(context) + key, () => writeCarefully(line, context))
}

function plain(text: string): WrittenLine {
  return { text: text.replaceAll('\t', '&#9;'), open: 0 }
}

/** The line as text with markers, such as "a ++b++". Null if it might not parse back. */
function markedWords(line: Inline[]): string | null {
  const [only, ...others] = tidyInlines(demoteMarks(line))
  if (only?.type !== 'text' || others.length > 0) return null
  const { text } = only
  if (!isPlainText(text) || text.includes('@')) return null
  const words = (part: string): Inline => ({ type: 'text', text: part })
  const read = pairMarks<Inline>([{ kind: 'text', text }], {
    text: words,
    piece: () => words(text),
    mark: markNode,
  })
  return read && mdEqual(read, line) ? text : null
}

function hasTabOrEdgeSpace(line: readonly Inline[]): boolean {
  const textOf = (node: Inline | undefined) => (node?.type === 'text' ? node.text : '')
  const hasEdgeSpace = textOf(line[0]).startsWith(' ') || textOf(line.at(-1)).endsWith(' ')
  return hasEdgeSpace || line.some((node) => textOf(node).includes('\t'))
}

function finish(text: string, { table }: WriteContext): string {
  return protectEdges(table ? withLineReferences(text) : text)
}

export function linkTargets(nodes: readonly Inline[]): string[] {
  return nodes.flatMap((node) => {
    if (!('children' in node)) return []
    const inside = linkTargets(node.children)
    return node.type === 'link' ? [node.href, ...inside] : inside
  })
}
