import type { Block, ListBlock, ParagraphBlock, QuoteBlock } from './document'
import { inlinePlainText, normalizeInlines } from './tidyInlines'

const LIST_START = /^ {0,3}(?:[-+*]|\d{1,9}[.)])(?:[ \t]|$)/

export function isBlankBlock(block: Block | undefined): boolean {
  return block?.type === 'paragraph' && block.children.length === 0
}

export function isBlankAt(blocks: readonly Block[], index: number): boolean {
  return isBlankBlock(blocks[index])
}

export function isNonEmptyParagraph(block: Block | undefined): block is ParagraphBlock {
  return block?.type === 'paragraph' && block.children.length > 0
}

/** Also true for lists kept as raw text. */
export function isListLike(block: Block | undefined): boolean {
  return block?.type === 'raw' ? startsWithItem(block.source) : block?.type === 'list'
}

export function startsWithItem(markdown: string): boolean {
  return LIST_START.test(markdown.split('\n', 1)[0] ?? '')
}

export function needsBlankLineBetween(previous: Block, next: Block): boolean {
  if (previous.type === 'raw') {
    return previous.reason !== 'thematic-break' && previous.reason !== 'link-definition'
  }
  if (next.type === 'raw' && next.reason !== 'complex-blockquote') return true
  const nextType = next.type === 'raw' ? 'quote' : next.type
  const list = next.type === 'list' ? next : null
  // Directly after text, Markdown ignores lists that start with an empty item or a number other than 1.
  const startsNotAtOne = list?.ordered === true && list.start !== 1
  const startsBlank = list !== null && hasBlankFirstItem(list)

  switch (previous.type) {
    case 'paragraph':
      return startsNotAtOne || startsBlank || nextType === 'table'
    case 'list':
      return nextType === 'paragraph' || nextType === 'table'
    case 'quote':
      if (startsBlank) return endsInWords(previous)
      return nextType === 'paragraph' || nextType === 'quote' || nextType === 'table'
    case 'table':
      return nextType === 'paragraph' || nextType === 'table' || startsNotAtOne || startsBlank
    default:
      return false
  }
}

function hasBlankFirstItem({ items }: ListBlock): boolean {
  const [first] = items
  return first?.checked === null && inlinePlainText(first.children).trim() === ''
}

function endsInWords({ lines }: QuoteBlock): boolean {
  return normalizeInlines(lines.at(-1) ?? []).length > 0
}
