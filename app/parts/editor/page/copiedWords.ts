import { linkedFileId } from '@fendles/core/files/fileLinks'
import type { Block, HighlightColor, Inline, ListBlock } from '@fendles/core/note-text/document'
import { itemNumber } from '@fendles/core/note-text/listNumbers'
import { parseMarkdown } from '@fendles/core/note-text/reader'

/** What other programs get of copied words: as people see them, with their looks and without. */
export type CopiedWords = { html: string; text: string }

/** What a note's own page reads of them again, so that nothing of their Markdown is lost. */
const MARKDOWN_ATTRIBUTE = 'data-fendles-words'

const HIGHLIGHTS: Record<HighlightColor, string> = {
  yellow: '#fef08a',
  green: '#bbf7d0',
  pink: '#fbcfe8',
  blue: '#bfdbfe',
}

/** `shown` is what people see; a note gets `own` back. */
export function copiedWords({ shown, own }: { shown: string; own: string }): CopiedWords {
  const { blocks } = parseMarkdown(shown)
  const html = blocks.map(htmlOf).join('')
  return {
    html: `<div ${MARKDOWN_ATTRIBUTE}="${escaped(own)}">${html}</div>`,
    text: blocks.flatMap((block) => linesOf(block)).join('\n'),
  }
}

/** Null for what was copied anywhere else. */
export function markdownIn(html: string): string | null {
  if (!html.includes(MARKDOWN_ATTRIBUTE)) return null
  const page = new DOMParser().parseFromString(html, 'text/html')
  const copied = page.querySelector(`[${MARKDOWN_ATTRIBUTE}]`)
  return copied?.getAttribute(MARKDOWN_ATTRIBUTE) ?? null
}

function htmlOf(block: Block): string {
  switch (block.type) {
    case 'paragraph':
      return lineHtml(block.children)
    case 'heading':
      return `<h${block.level}>${wordsHtml(block.children)}</h${block.level}>`
    case 'list':
      return listHtml(block)
    case 'quote':
      return `<blockquote>${block.lines.map(lineHtml).join('')}</blockquote>`
    case 'code':
      return `<pre><code>${escaped(block.text)}</code></pre>`
    case 'table': {
      const row = (cells: readonly Inline[][], tag: string) =>
        `<tr>${cells.map((cell) => `<${tag}>${wordsHtml(cell)}</${tag}>`).join('')}</tr>`
      return `<table>${row(block.header, 'th')}${block.rows.map((cells) => row(cells, 'td')).join('')}</table>`
    }
    case 'raw':
      if (block.reason === 'thematic-break') return '<hr>'
      return `<div>${escaped(block.source).replaceAll('\n', '<br>')}</div>`
  }
}

const lineHtml = (words: readonly Inline[]) => `<div>${wordsHtml(words) || '<br>'}</div>`

function listHtml(list: ListBlock): string {
  const tag = list.ordered ? 'ol' : 'ul'
  const items = list.items.map(({ checked, children, sublists }, index) => {
    const number = itemNumber(list, index)
    const start = checked !== null ? ' style="list-style:none"' : ''
    const value = number === null ? '' : ` value="${number}"`
    return `<li${value}${start}>${boxOf(checked)}${wordsHtml(children)}${sublists.map(listHtml).join('')}</li>`
  })
  return `<${tag}>${items.join('')}</${tag}>`
}

/** Other programs keep no boxes that could be ticked. */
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
      return escaped(node.text)
    case 'code':
      return `<code>${escaped(node.text)}</code>`
    case 'break':
      return '<br>'
    case 'image':
      return escaped(wordsOf([node]))
    case 'highlight':
      return `<mark style="background-color:${HIGHLIGHTS[node.color]}">${wordsHtml(node.children)}</mark>`
    case 'link': {
      const words = wordsHtml(node.children)
      // Only this app can open its own notes and files.
      return /^(?:https?|mailto|tel):/i.test(node.href)
        ? `<a href="${escaped(node.href)}">${words}</a>`
        : words
    }
    default:
      return `<${TAGS[node.type]}>${wordsHtml(node.children)}</${TAGS[node.type]}>`
  }
}

function linesOf(block: Block): string[] {
  switch (block.type) {
    case 'paragraph':
    case 'heading':
      return [wordsOf(block.children)]
    case 'list':
      return listLines(block, '')
    case 'quote':
      return block.lines.map(wordsOf)
    case 'code':
      return [block.text]
    case 'table':
      return [block.header, ...block.rows].map((cells) => cells.map(wordsOf).join('\t'))
    case 'raw':
      return [block.source]
  }
}

function listLines(list: ListBlock, indent: string): string[] {
  return list.items.flatMap(({ checked, children, sublists }, index) => {
    const number = itemNumber(list, index)
    const start = boxOf(checked) || (number === null ? '• ' : `${number}. `)
    const inside = sublists.flatMap((sublist) => listLines(sublist, `${indent}  `))
    return [indent + start + wordsOf(children), ...inside]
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

function escaped(text: string): string {
  return text.replace(/[&<>"]/g, (sign) => ENTITIES[sign] ?? sign)
}
