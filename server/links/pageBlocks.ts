import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { splitText } from '@fendles/core/values/splitText'
import { superscriptText } from '@fendles/core/values/superscriptText'
import { MAX_TEXT_LENGTH, type PageBlock, type ReadPage } from './linkReading'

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
  /^(?:ADDRESS|ARTICLE|ASIDE|BR|DIV|DL|FIGCAPTION|FIGURE|FOOTER|HEADER|HR|MAIN|OL|P|SECTION|TABLE|TR|UL)$/
const SKIPPED = /^(?:BUTTON|DATALIST|NAV|NOSCRIPT|SCRIPT|STYLE|SVG|TEMPLATE|TEXTAREA|TITLE)$/i
const INLINE = /^(?:A|B|EM|I|LABEL|SMALL|SPAN|STRONG|TIME|U)$/
const ROW = /^(?:LI|TR)$/
const BOLD = /^(?:B|STRONG)$/
const EMPHASIZED = /^(?:B|EM|I|STRONG)$/
const TEXT_NODE = 3
/**
 * `limitBlocks` adds this to the length of each block. Otherwise a page could have 200,000 tiny
 * blocks.
 */
const BLOCK_OVERHEAD = 40
/** If a line of preformatted text is at least this long, it was probably wrapped, and the next line continues it. */
const MIN_FULL_LINE_LENGTH = 50

export function pageBlocks(part: Node): PageBlock[] {
  const blocks: PageBlock[] = []
  let gathered = ''
  let isBold = true
  /** Whether the next text comes right after another inline element, as in "<span>Serves</span><span>4</span>". */
  let followsInline = false

  function end(type: PageBlock['type']): void {
    const text = collapseWhitespace(gathered)
    if (text) blocks.push({ type, text, ...(isBold && type === 'paragraph' && { isBold }) })
    gathered = ''
    isBold = true
  }

  function read(node: Node, type: PageBlock['type'], inBold: boolean): void {
    if (node.nodeType === TEXT_NODE) {
      const text = textOf(node, gathered.slice(-2))
      if (followsInline && needSpace(gathered.slice(-3), text.slice(0, 2))) gathered += ' '
      gathered += text
      followsInline = false
      isBold &&= inBold || text.trim() === ''
    }
    if (SKIPPED.test(node.nodeName)) return
    if (node.nodeName === 'PRE') {
      end(type)
      for (const line of preformattedLines(node.textContent ?? '')) {
        gathered = line
        isBold = false
        end(type)
      }
      return
    }
    // Includes numbers in input fields, as in "Serves 4".
    if (node.nodeName === 'INPUT') gathered += numberIn(node as Element)
    followsInline ||=
      INLINE.test(node.nodeName) && INLINE.test(node.previousSibling?.nodeName ?? '')
    const inner = BLOCK_TAGS[node.nodeName]
    const isBlock = inner !== undefined || BREAKS.test(node.nodeName)
    if (isBlock) end(type)
    const start = blocks.length
    const isNowBold = inBold || BOLD.test(node.nodeName)
    const children =
      node.nodeName === 'SELECT' ? findSelectedOption(node as Element) : node.childNodes
    for (const child of children) read(child, inner ?? type, isNowBold)
    if (isBlock) end(inner ?? type)
    const first = blocks[start]
    if (first && node.nodeName === 'LI' && isNameInList(node as Element)) first.isBold = true
    const rest = ROW.test(node.nodeName) && blocks.length === start + 2 ? blocks.at(-1) : undefined
    if (rest) rest.isRest = true
    else if (/^T[DH]$/.test(node.nodeName)) {
      // Joins one-line table cells into one block. A cell with several lines ends the block.
      if (blocks.length > start) end(type)
      else gathered += ' '
    }
  }

  read(part, 'paragraph', false)
  end('paragraph')
  return blocks
}

/** Whether a list item is the heading of those below it: "<li><em>Sauce</em></li>" above "<li>1 onion</li>" */
function isNameInList({ childNodes, firstElementChild: name, nextElementSibling: next }: Element) {
  const isEmphasized = childNodes.length === 1 && EMPHASIZED.test(name?.nodeName ?? '')
  // If the next item has emphasized words too, this is only one of several foods.
  return isEmphasized && next?.firstElementChild === null
}

function textOf({ parentNode: parent, textContent }: Node, before: string): string {
  const text = textContent ?? ''
  if (parent?.nodeName !== 'SUP') return text
  // Only reads text nodes. Any other node could contain the rest of the page, which would be slow to convert to text.
  const { nextSibling: next } = parent
  const after = next?.nodeType === TEXT_NODE ? (next.textContent ?? '') : ''
  return superscriptText(text, { before, after })
}

/** Only the selected option is visible, not all of "1 serving", "2 servings" and so on. */
function findSelectedOption(list: Element): Element[] {
  const chosen = list.querySelector('option[selected]') ?? list.querySelector('option')
  return chosen ? [chosen] : []
}

/**
 * Whether a space is missing between two texts. Single letters are joined, because they may be one word with a
 * different colour for each letter.
 */
const needSpace = (end: string, start: string) =>
  /[\d\p{No}]$/u.test(end)
    ? /^\p{L}/u.test(start)
    : /(?:\p{L}{2}|\d\s?\p{L})$/u.test(end) && /^(?:\p{L}{2}|\d)/u.test(start)

function numberIn(input: Element): string {
  const value = input.getAttribute('value') ?? ''
  const isShown = !/^(?:hidden|checkbox|radio)$/i.test(input.getAttribute('type') ?? '')
  return isShown && /^\d{1,3}$/.test(value) ? ` ${value} ` : ''
}

/** Joins lines that were wrapped. */
function preformattedLines(text: string): string[] {
  const lines: string[] = []
  let before = ''
  for (const line of text.split('\n')) {
    if (before.length >= MIN_FULL_LINE_LENGTH && line.trim() !== '')
      lines.push(`${lines.pop()} ${line}`)
    else lines.push(line)
    before = line
  }
  return lines
}

export function limitBlocks(blocks: PageBlock[]): Pick<ReadPage, 'blocks' | 'text' | 'isCut'> {
  const kept: PageBlock[] = []
  let room = MAX_TEXT_LENGTH
  for (const block of blocks) {
    room -= BLOCK_OVERHEAD
    if (room <= 0) break
    // Ends after a whole sentence.
    const [text = ''] = splitText(block.text, room)
    kept.push({ ...block, text })
    room -= block.text.length
  }
  return { blocks: kept, text: kept.map(({ text }) => text).join('\n\n'), isCut: room <= 0 }
}
