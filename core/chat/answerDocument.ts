import { addressesInText } from '../links/addressesInText'
import { noteIdOfAddress } from '../links/noteLinks'
import { addressKey } from '../links/webAddress'
import type { Block, Inline, ListItem } from '../note-text/document'
import { blocksAsText } from '../note-text/otherFormats'
import { parseMarkdownReadOnly } from '../note-text/reader'
import { withoutCitationTags } from './citationTags'

const FENCE = /^ {0,3}(?:```|~~~)/

/**
 * Cuts Markdown where a paragraph ends. As an answer grows, only its last part changes, and all
 * others needn't be read and drawn again.
 */
export function answerParts(markdown: string): string[] {
  const parts: string[] = []
  let lines: string[] = []
  let isCode = false
  for (const line of markdown.split('\n')) {
    // What is indented still belongs to the list above it.
    if (!isCode && lines.at(-1) === '' && /^\S/.test(line)) {
      parts.push(lines.join('\n').trimEnd())
      lines = []
    }
    if (FENCE.test(line)) isCode = !isCode
    lines.push(line)
  }
  return [...parts, lines.join('\n').trimEnd()].filter((part) => part !== '')
}

/** An answer as it shows, for other programs: a copied password has no signs of Markdown in it. */
export function answerWords(text: string): string {
  return blocksAsText(parseMarkdownReadOnly(withoutCitationTags(text)).doc.blocks)
}

/** Gives the address to open for one in an answer. Null: that one may not be opened. */
export type FindKnownAddress = (address: string) => string | null

/**
 * A page that a model has read could have it write an address that carries the person's words away.
 * So only addresses that stand in their own texts can be links, and lead where those lead: two that
 * name the same page may still differ in what they tell it.
 */
export function knownAddresses(texts: Iterable<string>): FindKnownAddress {
  const known = new Map<string | null, string>()
  for (const text of texts) {
    for (const address of addressesInText(text)) known.set(addressKey(address), address)
  }
  known.delete(null)
  return (address) => known.get(addressKey(address)) ?? null
}

/** Reads a part of an answer. Other links are plain text, and pictures are never loaded. */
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
