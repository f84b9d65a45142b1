import { isBlank } from '../ids/textFolding'
import type { Inline, NestedBlock, NestedList } from './document'
import { isNumberPartOfText, itemNumber } from './listNumbers'
import { shownBlocks } from './nestedBlocks'
import { stripInlineMarkdown } from './plainText'
import { withoutEmbeddedFiles } from './preview'
import { analysisOf } from './reader'
import { inlinePlainText } from './tidyInlines'

/** A visible line of a text. `depth` is how deeply its list is nested. */
export type PreviewLine =
  | { kind: 'words' | 'heading'; text: string }
  | { kind: 'item'; text: string; number: number | null; depth: number }
  | { kind: 'task'; text: string; isDone: boolean; depth: number }

/** A card never shows more than this, so the rest isn't parsed. */
const MAX_PREVIEW_LENGTH = 800
/** Where the text is cut if no line ends before, as in a pasted transcript. */
const MAX_READ_LENGTH = 10_000

/** Without the dashes below its first row, a table would be shown as text with "|" in it. */
const LINE_FEED_BEFORE_TEXT = /\n(?![|: \t-]*$)/m

export function previewLines(content: string): PreviewLine[] {
  const text = withoutEmbeddedFiles(content)
  const lineFeed = text.slice(MAX_PREVIEW_LENGTH, MAX_READ_LENGTH).search(LINE_FEED_BEFORE_TEXT)
  const end = lineFeed === -1 ? MAX_READ_LENGTH : MAX_PREVIEW_LENGTH + lineFeed
  return shownLines(text.slice(0, end))
}

/** All lines with text, however many there are. */
export function shownLines(content: string): PreviewLine[] {
  return linesOfBlocks(shownBlocks(analysisOf(content).doc.blocks)).filter(
    ({ text }) => !isBlank(text),
  )
}

function linesOfBlocks(blocks: readonly NestedBlock[], depth = 0): PreviewLine[] {
  return blocks.flatMap((block) => linesOfBlock(block, depth))
}

function linesOfBlock(block: NestedBlock, depth: number): PreviewLine[] {
  switch (block.type) {
    case 'heading':
      return [{ kind: 'heading', text: inlinePlainText(block.children) }]
    case 'paragraph':
      return words([inlinePlainText(block.children)])
    case 'quote':
      return words(block.lines.map(inlinePlainText))
    case 'list':
      return linesOfList(block, depth)
    case 'nested-quote':
      return linesOfBlocks(block.blocks, depth)
    case 'table':
      return words([block.header, ...block.rows].map(wordsOfRow))
    case 'code':
      return words(block.text.split('\n'))
    case 'raw':
      if (block.reason === 'thematic-break') return []
      return words(stripInlineMarkdown(block.source).split('\n'))
  }
}

function wordsOfRow(cells: readonly Inline[][]): string {
  return cells
    .map(inlinePlainText)
    .filter((text) => !isBlank(text))
    .join(' · ')
}

function linesOfList(list: NestedList, depth: number): PreviewLine[] {
  const isNumberInText = isNumberPartOfText(list)
  return list.items.flatMap(({ checked, children, sublists }, index): PreviewLine[] => {
    const text = inlinePlainText(children)
    const number = itemNumber(list, index)
    const rest = linesOfBlocks(sublists, depth + 1)
    if (checked !== null) return [{ kind: 'task', text, isDone: checked, depth }, ...rest]
    if (isNumberInText) return [...words([`${number}. ${text}`.trimEnd()]), ...rest]
    return [{ kind: 'item', text, number, depth }, ...rest]
  })
}

function words(lines: readonly string[]): PreviewLine[] {
  return lines.map((text) => ({ kind: 'words', text }))
}
