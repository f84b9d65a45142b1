import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { cutText } from '@fendles/core/values/cutText'
import { LONGEST_TEXT, type PageBlock, type ReadPage } from './linkReading'

const BLOCK_TAGS: Record<string, PageBlock['type']> = {
  H1: 'heading',
  H2: 'heading',
  H3: 'heading',
  H4: 'heading',
  H5: 'heading',
  H6: 'heading',
  LI: 'list_item',
  DT: 'paragraph',
  DD: 'paragraph',
  BLOCKQUOTE: 'quote',
}
const BREAKS =
  /^(?:ADDRESS|ARTICLE|ASIDE|BR|DIV|DL|FIGCAPTION|FIGURE|FOOTER|HEADER|HR|MAIN|OL|P|PRE|SECTION|TABLE|TR|UL)$/
const SILENT = /^(?:BUTTON|NOSCRIPT|SCRIPT|STYLE|SVG|TEMPLATE|TITLE)$/i
const TEXT_NODE = 3
/** In letters: what a block takes beside its words. Else a page could have 200,000 of one letter. */
const BLOCK_ROOM = 40

/** The words of a page's part, one block after the other. */
export function pageBlocks(part: Node): PageBlock[] {
  const blocks: PageBlock[] = []
  let gathered = ''

  function end(type: PageBlock['type']): void {
    const text = collapseWhitespace(gathered)
    gathered = ''
    if (text) blocks.push({ type, text })
  }

  function read(node: Node, type: PageBlock['type']): void {
    if (node.nodeType === TEXT_NODE) gathered += node.textContent
    if (SILENT.test(node.nodeName)) return
    const inner = BLOCK_TAGS[node.nodeName]
    const isBlock = inner !== undefined || BREAKS.test(node.nodeName)
    if (isBlock) end(type)
    for (const child of node.childNodes) read(child, inner ?? type)
    if (isBlock) end(inner ?? type)
    // Cells stand side by side.
    else if (/^T[DH]$/.test(node.nodeName)) gathered += ' '
  }

  read(part, 'paragraph')
  end('paragraph')
  return blocks
}

/** As much of what a page says as is kept of it. */
export function blocksThatFit(blocks: PageBlock[]): Pick<ReadPage, 'blocks' | 'text'> {
  const kept: PageBlock[] = []
  let room = LONGEST_TEXT
  for (const { type, text } of blocks) {
    room -= BLOCK_ROOM
    if (room <= 0) break
    kept.push({ type, text: cutText(text, room) })
    room -= text.length
  }
  return { blocks: kept, text: kept.map(({ text }) => text).join('\n\n') }
}
