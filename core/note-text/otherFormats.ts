import { linkedFileId } from '../files/fileLinks'
import type { HighlightColor, Inline, NestedBlock, NestedList } from './document'
import { itemNumber } from './listNumbers'
import { withTagsAsText } from './nestedBlocks'
import { RIGHT_TO_LEFT } from './rightToLeft'

const HIGHLIGHTS: Record<HighlightColor, string> = {
  yellow: '#fef08a',
  green: '#bbf7d0',
  pink: '#fbcfe8',
  blue: '#bfdbfe',
}

// Blocks as HTML and plain text, for printing and for other programs.

/** All text is escaped, so it can't contain scripts. */
export function blocksAsHtml(blocks: readonly NestedBlock[]): string {
  return blocks.flatMap(withTagsAsText).map(htmlOf).join('')
}

function htmlOf(block: NestedBlock): string {
  switch (block.type) {
    case 'paragraph':
      return lineHtml(block.children)
    case 'heading':
      return element(`h${block.level}`, block.children)
    case 'list':
      return listHtml(block)
    case 'quote':
      return `<blockquote>${block.lines.map(lineHtml).join('')}</blockquote>`
    case 'nested-quote':
      return `<blockquote>${blocksAsHtml(block.blocks)}</blockquote>`
    case 'code':
      return `<pre><code>${escapedHtml(block.text)}</code></pre>`
    case 'table': {
      const row = (cells: readonly Inline[][], tag: string) =>
        `<tr>${cells.map((cell) => element(tag, cell)).join('')}</tr>`
      return `<table>${row(block.header, 'th')}${block.rows.map((cells) => row(cells, 'td')).join('')}</table>`
    }
    case 'raw':
      if (block.reason === 'thematic-break') return '<hr>'
      return `<div>${escapedHtml(block.source).replaceAll('\n', '<br>')}</div>`
  }
}

function lineHtml(words: readonly Inline[]): string {
  if (words.length === 0) return element('div', [{ type: 'break' }])
  // Without it, browsers and mail programs don't show the indentation.
  const isIndented = /^\s/.test(wordsOf(words))
  return element('div', words, isIndented ? ' style="white-space:pre-wrap"' : '')
}

function element(tag: string, words: readonly Inline[], style = ''): string {
  return `<${tag}${directionOf(words)}${style}>${wordsHtml(words)}</${tag}>`
}

/** Without it, Hebrew and Arabic would get their full stop at the wrong end. */
const directionOf = (words: readonly Inline[]) =>
  RIGHT_TO_LEFT.test(wordsOf(words)) ? ' dir="rtl"' : ''

function listHtml(list: NestedList): string {
  const tag = list.ordered ? 'ol' : 'ul'
  const items = list.items.map(({ checked, children, sublists }, index) => {
    const number = itemNumber(list, index)
    const style = checked !== null ? ' style="list-style:none"' : ''
    const value = number === null ? '' : ` value="${number}"`
    return `<li${directionOf(children)}${value}${style}>${boxOf(checked)}${wordsHtml(children)}${blocksAsHtml(sublists)}</li>`
  })
  return `<${tag}>${items.join('')}</${tag}>`
}

/** Many programs can't show checkboxes, so they become characters. */
function boxOf(checked: boolean | null): string {
  if (checked === null) return ''
  return checked ? '☑ ' : '☐ '
}

function wordsHtml(nodes: readonly Inline[]): string {
  return nodes.map(inlineHtml).join('')
}

const TAGS = { strong: 'strong', em: 'em', del: 's', underline: 'u' } as const

function inlineHtml(node: Inline): string {
  switch (node.type) {
    case 'text':
      return escapedHtml(node.text)
    case 'code':
      return `<code>${escapedHtml(node.text)}</code>`
    case 'break':
      return '<br>'
    case 'image':
      return escapedHtml(wordsOf([node]))
    case 'highlight':
      return `<mark style="background-color:${HIGHLIGHTS[node.color]}">${wordsHtml(node.children)}</mark>`
    case 'link': {
      const words = wordsHtml(node.children)
      // Links to notes and files only work in this app.
      return /^(?:https?|mailto|tel):/i.test(node.href)
        ? `<a href="${escapedHtml(node.href)}">${words}</a>`
        : words
    }
    default:
      return `<${TAGS[node.type]}>${wordsHtml(node.children)}</${TAGS[node.type]}>`
  }
}

/**
 * Plain text without Markdown markers, except in raw blocks. List items begin with "•", "☐", "☑" or
 * their number.
 */
export function blocksAsText(blocks: readonly NestedBlock[]): string {
  return blocks
    .flatMap(withTagsAsText)
    .flatMap((block, index, all) => {
      const before = all[index - 1]
      return before && needsGapBetween(before, block) ? ['', ...linesOf(block)] : linesOf(block)
    })
    .join('\n')
}

/** Without an empty line, the text would look like part of the block above. */
function needsGapBetween({ type }: NestedBlock, next: NestedBlock): boolean {
  const isWords = next.type === 'paragraph' && next.children.length > 0
  return isWords && ['list', 'quote', 'nested-quote', 'table'].includes(type)
}

function linesOf(block: NestedBlock): string[] {
  switch (block.type) {
    case 'paragraph':
    case 'heading':
      return [wordsOf(block.children)]
    case 'list':
      return listLines(block)
    case 'quote':
      return block.lines.map(wordsOf)
    case 'nested-quote':
      return linesInside(block.blocks)
    case 'code':
      return [block.text]
    case 'table':
      return [block.header, ...block.rows].map((cells) => cells.map(wordsOf).join('\t'))
    case 'raw':
      return [block.source]
  }
}

function linesInside(blocks: readonly NestedBlock[]): string[] {
  return blocks.flatMap(withTagsAsText).flatMap(linesOf)
}

function listLines(list: NestedList): string[] {
  return list.items.flatMap(({ checked, children, sublists }, index) => {
    const number = itemNumber(list, index)
    const start = boxOf(checked) || (number === null ? '• ' : `${number}. `)
    const inside = linesInside(sublists).map((lines) => lines.replace(/^(?=.)/gm, '  '))
    return [start + wordsOf(children), ...inside]
  })
}

function wordsOf(nodes: readonly Inline[]): string {
  return nodes
    .map((node) => {
      if (node.type === 'text' || node.type === 'code') return node.text
      if (node.type === 'break') return '\n'
      if (node.type === 'image') return node.alt || (linkedFileId(node.src) ? 'Picture' : node.src)
      return wordsOf(node.children)
    })
    .join('')
}

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

export function escapedHtml(text: string): string {
  return text.replace(/[&<>"]/g, (sign) => ENTITIES[sign] ?? sign)
}
