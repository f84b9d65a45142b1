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

/** Gives whether an address may be opened from an answer. */
export type IsKnownAddress = (address: string) => boolean

/**
 * A page that a model has read could have it write an address that carries the person's words away.
 * So only addresses that stand in their own texts can be links.
 */
export function knownAddresses(texts: Iterable<string>): IsKnownAddress {
  const keys = new Set<string | null>()
  for (const text of texts) {
    for (const address of addressesInText(text)) keys.add(addressKey(address))
  }
  keys.delete(null)
  return (address) => keys.has(addressKey(address))
}

/** Reads a part of an answer. Other links are plain text, and pictures are never loaded. */
export function readAnswerPart(markdown: string, isKnown: IsKnownAddress): Block[] {
  return parseMarkdownReadOnly(markdown).doc.blocks.map((block) => safeBlock(block, isKnown))
}

function safeBlock(block: Block, isKnown: IsKnownAddress): Block {
  const safe = (inlines: readonly Inline[]) => safeInlines(inlines, isKnown)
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
      return { ...block, items: block.items.map((item) => safeItem(item, isKnown)) }
    case 'code':
    case 'raw':
      return block
  }
}

function safeItem(item: ListItem, isKnown: IsKnownAddress): ListItem {
  return {
    ...item,
    children: safeInlines(item.children, isKnown),
    sublists: item.sublists.map((list) => ({
      ...list,
      items: list.items.map((inner) => safeItem(inner, isKnown)),
    })),
  }
}

function safeInlines(inlines: readonly Inline[], isKnown: IsKnownAddress): Inline[] {
  return inlines.flatMap((inline): Inline[] => {
    switch (inline.type) {
      case 'image':
        return inline.alt ? [{ type: 'text', text: inline.alt }] : []
      case 'link': {
        const children = safeInlines(inline.children, isKnown)
        const isLink = noteIdOfAddress(inline.href) !== null || isKnown(inline.href)
        return isLink ? [{ ...inline, children }] : children
      }
      case 'text':
      case 'code':
      case 'break':
        return [inline]
      default:
        return [{ ...inline, children: safeInlines(inline.children, isKnown) }]
    }
  })
}
