import { addressesInText } from '../links/addressesInText'
import { noteIdOfAddress } from '../links/noteLinks'
import { addressKey } from '../links/webAddress'
import type { Block, Inline, ListItem } from '../note-text/document'
import { blocksAsText } from '../note-text/otherFormats'
import { parseMarkdownReadOnly } from '../note-text/reader'
import { withoutCitationTags } from './citationTags'

const FENCE = /^ {0,3}(?:```|~~~)/

/**
 * Splits Markdown at paragraph ends. While an answer grows, only its last part changes, so the others needn't be
 * parsed and drawn again.
 */
export function answerParts(markdown: string): string[] {
  const parts: string[] = []
  let lines: string[] = []
  let isCode = false
  for (const line of markdown.split('\n')) {
    // Indented lines still belong to the list above.
    if (!isCode && lines.at(-1) === '' && /^\S/.test(line)) {
      parts.push(lines.join('\n').trimEnd())
      lines = []
    }
    if (FENCE.test(line)) isCode = !isCode
    lines.push(line)
  }
  return [...parts, lines.join('\n').trimEnd()].filter((part) => part !== '')
}

/** An answer as plain text for the clipboard, so that a copied password contains no Markdown escapes. */
export function answerWords(text: string): string {
  return blocksAsText(parseMarkdownReadOnly(withoutCitationTags(text)).doc.blocks)
}

/** Returns the address to open for a link in an answer, or null if it may not be opened. */
export type FindKnownAddress = (address: string) => string | null

/**
 * Prevents data leaks: a malicious page could make the model write a link that contains the person's data. Only
 * addresses found in the person's own texts become links, and they open exactly as written there, because even two
 * addresses of the same page can transmit different data.
 */
export function knownAddresses(texts: Iterable<string>): FindKnownAddress {
  const known = new Map<string | null, string>()
  for (const text of texts) {
    for (const address of addressesInText(text)) known.set(addressKey(address), address)
  }
  known.delete(null)
  return (address) => known.get(addressKey(address)) ?? null
}

/** Parses a part of an answer. Unknown links become plain text, and images are never loaded. */
export function readAnswerPart(markdown: string, findKnown: FindKnownAddress): Block[] {
  return parseMarkdownReadOnly(markdown).doc.blocks.map((block) => safeBlock(block, findKnown))
}

function safeBlock(block: Block, findKnown: FindKnownAddress): Block {
  const safe = (inlines: readonly Inline[]) => safeInlines(inlines, findKnown)
  switch (block.type) {
    case 'paragraph':
    case 'heading':
      return { ...block, children: safe(block.children) }
    case 'quote':
      return { ...block, lines: block.lines.map(safe) }
    case 'table':
      return {
        ...block,
        header: block.header.map(safe),
        rows: block.rows.map((row) => row.map(safe)),
      }
    case 'list':
      return { ...block, items: block.items.map((item) => safeItem(item, findKnown)) }
    case 'code':
    case 'raw':
      return block
  }
}

function safeItem(item: ListItem, findKnown: FindKnownAddress): ListItem {
  return {
    ...item,
    children: safeInlines(item.children, findKnown),
    sublists: item.sublists.map((list) => ({
      ...list,
      items: list.items.map((inner) => safeItem(inner, findKnown)),
    })),
  }
}

function safeInlines(inlines: readonly Inline[], findKnown: FindKnownAddress): Inline[] {
  return inlines.flatMap((inline): Inline[] => {
    switch (inline.type) {
      case 'image':
        return inline.alt ? [{ type: 'text', text: inline.alt }] : []
      case 'link': {
        const children = safeInlines(inline.children, findKnown)
        const isNote = noteIdOfAddress(inline.href) !== null
        const href = isNote ? inline.href : findKnown(inline.href)
        return href === null ? children : [{ ...inline, href, children }]
      }
      case 'text':
      case 'code':
      case 'break':
        return [inline]
      default:
        return [{ ...inline, children: safeInlines(inline.children, findKnown) }]
    }
  })
}
