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
const BOLD = /^(?:B|STRONG)$/
const TEXT_NODE = 3
/** In letters: what a block takes beside its words. Else a page could have 200,000 of one letter. */
const BLOCK_ROOM = 40

/** The words of a page's part, one block after the other. */
export function pageBlocks(part: Node): PageBlock[] {
  const blocks: PageBlock[] = []
  let gathered = ''
  let isBold = true

  function end(type: PageBlock['type']): void {
    const text = collapseWhitespace(gathered)
    if (text) blocks.push({ type, text, ...(isBold && type === 'paragraph' && { isBold }) })
    gathered = ''
    isBold = true
  }

  function read(node: Node, type: PageBlock['type'], inBold: boolean): void {
    if (node.nodeType === TEXT_NODE) {
      gathered += node.textContent
      isBold &&= inBold || node.textContent?.trim() === ''
    }
    if (SILENT.test(node.nodeName)) return
    const inner = BLOCK_TAGS[node.nodeName]
    const isBlock = inner !== undefined || BREAKS.test(node.nodeName)
    if (isBlock) end(type)
    const isNowBold = inBold || BOLD.test(node.nodeName)
    for (const child of node.childNodes) read(child, inner ?? type, isNowBold)
    if (isBlock) end(inner ?? type)
    // Cells stand side by side.
    else if (/^T[DH]$/.test(node.nodeName)) gathered += ' '
  }

  read(part, 'paragraph', false)
  end('paragraph')
  return blocks
}

/** As much of what a page says as is kept of it. */
export function blocksThatFit(blocks: PageBlock[]): Pick<ReadPage, 'blocks' | 'text'> {
  const kept: PageBlock[] = []
  let room = LONGEST_TEXT
  for (const block of blocks) {
    room -= BLOCK_ROOM
    if (room <= 0) break
    kept.push({ ...block, text: cutText(block.text, room) })
    room -= block.text.length
  }
  return { blocks: kept, text: kept.map(({ text }) => text).join('\n\n') }
}
