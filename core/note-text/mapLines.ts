import type { Block, Inline, NestedBlock } from './document'

type ChangeLine = (line: readonly Inline[]) => Inline[]

/** Changes every line of a block, including those of its lists and quotes. Code and raw blocks stay as they are. */
export function mapLines(block: Block, change: ChangeLine): Block
export function mapLines(block: NestedBlock, change: ChangeLine): NestedBlock
export function mapLines(block: NestedBlock, change: ChangeLine): NestedBlock {
  const mapAll = (blocks: readonly NestedBlock[]) => blocks.map((inner) => mapLines(inner, change))
  switch (block.type) {
    case 'paragraph':
    case 'heading':
      return { ...block, children: change(block.children) }
    case 'quote':
      return { ...block, lines: block.lines.map(change) }
    case 'table':
      return {
        ...block,
        header: block.header.map(change),
        rows: block.rows.map((row) => row.map(change)),
      }
    case 'list':
      return {
        ...block,
        items: block.items.map((item) => ({
          ...item,
          children: change(item.children),
          sublists: mapAll(item.sublists),
        })),
      }
    case 'nested-quote':
      return { ...block, blocks: mapAll(block.blocks) }
    case 'code':
    case 'raw':
      return block
  }
}
