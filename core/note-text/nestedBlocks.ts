import type { NestedBlock, NestedItem } from './document'
import type { BlockToken, ItemToken } from './lexing/blockTokens'
import { lexMarkdownSourceReadOnly, parseMarkdownReadOnly } from './reader'
import { assembleBlocks } from './reading/assembleBlocks'
import { numberedList, withoutIndent } from './reading/listReader'
import { isBlankBlock } from './separators'

/** For Markdown that is only shown. It can't be written back. */
export function readNestedBlocks(markdown: string): NestedBlock[] {
  return parseMarkdownReadOnly(markdown).doc.blocks.flatMap((block): NestedBlock[] => {
    const tokens = block.type === 'raw' ? lexMarkdownSourceReadOnly(block.source) : null
    return tokens ? nestedBlocks(tokens) : [block]
  })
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
        return [{ type: 'nested-quote', blocks: nestedBlocks(token.tokens ?? []) }]
      default:
        return leafBlocks(token)
    }
  })
}

function nestedItem({ task, checked = false, tokens }: ItemToken): NestedItem {
  const blocks = nestedBlocks(tokens)
  const [first, ...rest] = blocks
  const item = { checked: task ? checked : null }
  if (first?.type !== 'paragraph') return { ...item, children: [], sublists: blocks }
  return { ...item, children: first.children, sublists: rest }
}

function leafBlocks(token: BlockToken): NestedBlock[] {
  const blocks = assembleBlocks([token]).blocks.filter((block) => !isBlankBlock(block))
  return blocks.map((block) =>
    block.type === 'paragraph' ? { ...block, children: withoutIndent(block.children) } : block,
  )
}
