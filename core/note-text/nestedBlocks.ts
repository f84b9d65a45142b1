import type { Block, NestedBlock, NestedItem } from './document'
import type { BlockToken, ItemToken } from './lexing/blockTokens'
import { analysisOf, lexMarkdownSourceReadOnly, parseTagsAsText } from './reader'
import { assembleBlocks } from './reading/assembleBlocks'
import { numberedList, withoutIndent } from './reading/listReader'
import { isBlankBlock, startsWithItem } from './separators'
import { TYPED_QUOTE_MARKER } from './typedStarts'

/** For Markdown that is only shown: the blocks can't be turned back into Markdown. */
export function readNestedBlocks(markdown: string): NestedBlock[] {
  return analysisOf(markdown).doc.blocks.flatMap(withNesting)
}

/** Reads a note as people see it, to copy or print it. */
export const readShownBlocks = (note: string) =>
  shownBlocks(parseTagsAsText(note, { keepsIndents: true }))

/**
 * The blocks of a note as the editor shows them: text or a table directly below a list isn't part of
 * the list. In Markdown, it belongs to the last item.
 */
export function shownBlocks(blocks: readonly Block[]): NestedBlock[] {
  return blocks.flatMap((block) =>
    block.type === 'raw' && startsWithItem(block.source)
      ? splitAfterLists(block.source).flatMap(readNestedBlocks)
      : withNesting(block),
  )
}

/** Gives text that contains HTML tags its formatting. */
export function withTagsAsText(block: NestedBlock): NestedBlock[] {
  const hasTags = block.type === 'raw' && block.reason === 'raw-html'
  return hasTags ? parseTagsAsText(block.source) : [block]
}

function splitAfterLists(source: string): string[] {
  const parts: string[] = []
  let wasItem: boolean | undefined
  for (const lines of source.split(/\n(?=\S)/)) {
    const isItem = startsWithItem(lines)
    if (isItem === wasItem) parts.push(`${parts.pop()}\n${lines}`)
    else parts.push(lines)
    wasItem = isItem
  }
  return parts
}

function withNesting(block: Block): NestedBlock[] {
  const tokens = block.type === 'raw' ? lexMarkdownSourceReadOnly(block.source) : null
  return tokens ? nestedBlocks(tokens) : [block]
}

function nestedBlocks(tokens: readonly BlockToken[]): NestedBlock[] {
  return tokens.flatMap((token): NestedBlock[] => {
    switch (token.type) {
      case 'checkbox':
        return []
      case 'space':
        return [{ type: 'paragraph', children: [] }]
      case 'list':
        return [numberedList(token, (token.items ?? []).map(nestedItem))]
      case 'blockquote':
        if (TYPED_QUOTE_MARKER.test(token.raw)) return leafBlocks(token)
        return [{ type: 'nested-quote', blocks: nestedBlocks(token.tokens ?? []) }]
      default:
        return leafBlocks(token)
    }
  })
}

function nestedItem({ task, checked = false, tokens }: ItemToken): NestedItem {
  const [start, ...others] = nestedBlocks(tokens)
  const blocks = start ? [...withTagsAsText(start), ...others] : []
  const [first, ...rest] = blocks
  const item = { checked: task ? checked : null }
  if (first?.type === 'paragraph') return { ...item, children: first.children, sublists: rest }
  return { ...item, children: [], sublists: blocks }
}

function leafBlocks(token: BlockToken): NestedBlock[] {
  const blocks = assembleBlocks([token]).blocks.filter((block) => !isBlankBlock(block))
  return blocks.map((block) =>
    block.type === 'paragraph' ? { ...block, children: withoutIndent(block.children) } : block,
  )
}
