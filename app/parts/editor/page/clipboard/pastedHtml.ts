import type { FileInPastedText } from '@fendles/core/editor-messages/pageMessages'
import { fileLink } from '@fendles/core/files/fileLinks'
import type { Block, Inline, ListBlock, ListItem } from '@fendles/core/note-text/document'
import { withAddressesAsLinks } from '@fendles/core/note-text/lines/bareAddresses'
import {
  inlinePlainText,
  normalizeInlines,
  trimInlineEdges,
} from '@fendles/core/note-text/tidyInlines'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import { formulaText } from '@fendles/core/values/formulaText'
import { placeCells, readSpan } from '@fendles/core/values/placeCells'
import { writeReadings } from '@fendles/core/values/writeReadings'
import { linesOf, onOneLine } from './blockLines'
import {
  BLOCKS,
  EMOJI_CAPTION,
  hasNoMargin,
  isDrawnApart,
  isLeftOut,
  isOnItsOwn,
  isStyled,
  keepsLineBreaks,
  LISTS,
  styleOf,
  wrapsBlocks,
} from './drawnElements'
import { formulaInDrawing } from './drawnFormula'
import { nestItems } from './nestItems'
import { codeInRow, codeOf, hasLineNumber, isLineNumbers, wrapLinesOfCode } from './pastedCode'
import {
  linkOf,
  withFormatting,
  withFormattingAround,
  withLink,
  writerOfShifted,
} from './pastedFormatting'
import { pictureInAddress } from './pictureInAddress'

export type PastedHtml = {
  blocks: Block[]
  /** The pictures that `blocks` links to. */
  pictures: FileInPastedText[]
  /** False if there are only pictures, or nothing at all. */
  hasText: boolean
}

/** Drops formatting that notes don't support. */
export function readPastedHtml(html: string): PastedHtml {
  const reader = new HtmlReader()
  const page = new DOMParser().parseFromString(html, 'text/html')
  const sheets = [...page.querySelectorAll('style')].reverse()
  for (const { textContent } of sheets) applyStyles(page, textContent)
  for (const drawing of page.querySelectorAll('mjx-math:not(:has(+ * math))')) {
    drawing.replaceWith(formulaText(formulaInDrawing(drawing)))
  }
  for (const formula of page.querySelectorAll('math')) writeAsText(formula)
  writeReadings(page)
  nestItems(page)
  wrapLinesOfCode(page)
  const { body } = page
  const hasText = body.textContent.trim() !== ''
  const blocks = reader.read(body.childNodes)
  return { blocks, pictures: reader.pictures, hasText }
}

/**
 * Word processors write the spacing of paragraphs into a style sheet, which a parsed page ignores. Begins with the last
 * rule, because it counts more than those before it.
 */
function applyStyles(page: Document, css: string): void {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(css)
  for (const rule of [...sheet.cssRules].reverse()) {
    if (!(rule instanceof CSSStyleRule)) continue
    for (const element of page.querySelectorAll(rule.selectorText)) {
      element.setAttribute('style', `${rule.style.cssText} ${styleOf(element)}`)
    }
  }
}

/** Many pages hide the formula itself, and draw it with letters or a picture in the next element. */
function writeAsText(formula: Element): void {
  const holder = formula.parentElement
  const drawing = holder?.nextElementSibling
  if (drawing?.ariaHidden === 'true') drawing.remove()
  holder?.style.removeProperty('display')
  holder?.style.removeProperty('position')
  formula.replaceWith(formulaText(formula))
}

class HtmlReader {
  pictures: FileInPastedText[] = []
  #blocks: Block[] = []
  #line: Inline[] = []
  /** Collects list items from word processors, which only give the level in the item's style. */
  #styledItems: StyledItem[] = []
  /** The address of a link around several blocks, such as a card with a heading and a text. */
  #linkAround: string | null = null

  read(content: Iterable<Node>): Block[] {
    for (const node of content) this.#node(node)
    this.#endLine()
    this.#endStyledItems()
    return withoutEmptyEdges(joinLists(this.#blocks))
  }

  /** Reads the content of a quote, for example, without adding it to `#blocks`. */
  #inside(content: Iterable<Node>): Block[] {
    const reader = new HtmlReader()
    reader.pictures = this.pictures
    reader.#linkAround = this.#linkAround
    return reader.read(content)
  }

  #node(node: Node): void {
    if (!(node instanceof HTMLElement)) {
      this.#addToLine(this.#line, node)
      return
    }
    if (isLeftOut(node)) return
    const name = node.localName
    if (/^h[1-6]$/.test(name)) this.#heading(node, Number(name[1]))
    else if (node.matches(LISTS) && node.querySelector('li')) this.#add(...this.#list(node))
    else if (name === 'li') this.#add(...this.#listOf([node], emptyList(false)))
    else if (name === 'blockquote') this.#quote(node)
    else if (name === 'pre') this.#add(codeOf(node))
    else if (name === 'table') this.#table(node)
    else if (name === 'hr') this.#add({ type: 'raw', reason: 'thematic-break', source: '---' })
    else if (styledItemLevel(node) > 0) this.#styledItem(node)
    else if (BLOCKS.has(name)) this.#container(node)
    else {
      if (isDrawnApart(node)) this.#endLine()
      if (wrapsBlocks(node)) this.#wrapper(node)
      else this.#addToLine(this.#line, node)
      if (isDrawnApart(node)) this.#endLine()
    }
  }

  #wrapper(element: Element): void {
    const linkAround = this.#linkAround
    this.#linkAround = linkOf(element) ?? linkAround
    for (const child of element.childNodes) this.#node(child)
    this.#endLine()
    this.#linkAround = linkAround
  }

  #container(element: Element): void {
    this.#endLine()
    this.#endStyledItems()
    const isSpaced = element instanceof HTMLParagraphElement && !hasNoMargin(element)
    if (isSpaced) this.#space()
    const count = this.#blocks.length
    for (const child of element.childNodes) this.#node(child)
    this.#endLine()
    // Word processors write a space into empty paragraphs.
    const isEmptyLine = this.#blocks.length === count && element.textContent.includes('\u00a0')
    if (isSpaced && this.#blocks.length > count) this.#needsSpace = true
    else if (!isSpaced && isEmptyLine) this.#blocks.push(line([]))
  }

  /** Set after a paragraph that must be separated from the next one. */
  #needsSpace = false

  #space(): void {
    const last = this.#blocks.at(-1)
    if (last?.type === 'paragraph' && last.children.length > 0) this.#blocks.push(line([]))
    this.#needsSpace = false
  }

  #add(...blocks: Block[]): void {
    this.#endLine()
    this.#endStyledItems()
    this.#needsSpace = false
    this.#blocks.push(...blocks)
  }

  #endLine(): void {
    const lines = this.#linesIn(this.#line)
    this.#line = []
    // A line break at the end of a block doesn't start another line.
    if (lines.at(-1)?.length === 0) lines.pop()
    for (const children of lines) {
      this.#endStyledItems()
      if (this.#needsSpace) this.#space()
      this.#blocks.push(line(children))
    }
  }

  #heading(element: Element, level: number): void {
    const children = this.#wordsOf(element)
    if (children.length > 0) this.#add({ type: 'heading', level, children })
  }

  #quote(element: Element): void {
    const blocks = this.#inside(element.childNodes)
    const lines = blocks.flatMap(shortLinesOf)
    if (blocks.some(isQuote)) this.#add(quoteAround(blocks))
    else if (lines.length > 0) this.#add({ type: 'quote', lines })
  }

  #list(element: Element): Block[] {
    const start = Math.max(0, Number(element.getAttribute('start')) || 1)
    return this.#listOf(element.childNodes, { ...emptyList(element.localName === 'ol'), start })
  }

  /** Items can't contain several lines of code. The code follows its item, and the list continues below the code. */
  #listOf(content: Iterable<Node>, firstList: ListBlock): Block[] {
    let list = firstList
    const blocks: Block[] = [list]
    for (const child of content) {
      const shown = child instanceof HTMLElement && !isLeftOut(child) ? child : null
      const last = list.items.at(-1)
      let below: Block[] = []
      if (shown?.localName === 'li') {
        const read = this.#item(shown)
        below = read.below
        // Pages use empty items as dividers, or for icons. In a numbered list, they count.
        if (list.ordered || below.length > 0 || !isEmptyItem(shown, read.item)) {
          list.items.push(read.item)
        }
      } else if (shown?.matches(LISTS) && last) {
        // Some programs put nested lists next to their items instead of inside.
        const [sublist, ...others] = this.#list(shown)
        if (sublist?.type === 'list') last.sublists.push(sublist)
        below = others
      } else list.items.push(...this.#inside([child]).flatMap(itemsOf))
      if (below.length > 0) {
        list = { ...list, start: list.start + list.items.length, items: [] }
        blocks.push(...below, list)
      }
    }
    return blocks.filter((block) => block.type !== 'list' || block.items.length > 0)
  }

  #item(element: Element): { item: ListItem; below: Block[] } {
    const box = element.querySelector(
      ':scope > input[type=checkbox], :scope > * > input[type=checkbox]',
    )
    const writtenBox = takeWrittenBox(element)
    const isBox = box !== null || element.role === 'checkbox' || writtenBox !== null
    const isChecked =
      box?.hasAttribute('checked') ||
      element.ariaChecked === 'true' ||
      /[x☑]/i.test(writtenBox ?? '')
    const blocks = this.#inside(element.childNodes)
    const codeAt = blocks.findIndex((block) => block.type === 'code' && hasSeveralLines(block.text))
    const below = codeAt < 0 ? [] : blocks.splice(codeAt)
    const sublists: ListBlock[] = []
    const lines: Inline[][] = []
    for (const block of blocks) {
      const last = sublists.at(-1)
      if (block.type === 'list') sublists.push(block)
      // An item can't continue after a nested list, so what follows becomes part of that list.
      else if (last) last.items.push(...itemsOf(block))
      else lines.push(...shortLinesOf(block))
    }
    const words = onOneLine(lines)
    // Word processors strike out checked items. In a note, the text would stay struck out after unchecking the item.
    const children = isChecked ? words.flatMap(withoutStrike) : words
    return { item: { checked: isBox ? isChecked : null, children, sublists }, below }
  }

  #styledItem(element: Element): void {
    this.#endLine()
    const marker = [...element.querySelectorAll('[style*="mso-list" i]')].find((part) =>
      /mso-list:\s*ignore/i.test(styleOf(part)),
    )
    const [, number] = /^[\s(]*(?:\d+\.)*(\d+|[a-z]+)[.)]/i.exec(marker?.textContent ?? '') ?? []
    marker?.remove()
    const children = this.#wordsOf(element)
    this.#styledItems.push({ level: styledItemLevel(element), number: number ?? null, children })
  }

  #endStyledItems(): void {
    const items = this.#styledItems
    this.#styledItems = []
    if (items.length > 0) this.#blocks.push(...listsOf(items))
  }

  #table(element: Element): void {
    for (const caption of element.querySelectorAll(':scope > caption')) this.#container(caption)
    const rows = [...element.querySelectorAll('tr')]
      .filter((row) => row.closest('table') === element)
      .map((row) => [...row.children])
      .filter((row) => row.length > 0)
    const cells = rows.flat()
    if (cells.some(hasLineNumber)) {
      this.#add({ type: 'code', lang: '', text: rows.map(codeInRow).join('\n') })
      return
    }
    const isCode = rows.length === 1 && cells.some((cell) => cell.querySelector('pre'))
    // A table with one column, whole articles or a row of code is only used for layout, or comes from a column of a
    // spreadsheet, so add its cells as normal text.
    if (rows.every((row) => row.length < 2) || isCode || cells.some(isTooLongForCell)) {
      for (const cell of cells) {
        if (isCode && isLineNumbers(cell)) continue
        for (const block of this.#inside(cell.childNodes)) this.#add(block)
      }
      return
    }
    const [header = [], ...others] = this.#cellsOf(rows)
    this.#add({ type: 'table', header, rows: others })
  }

  #cellsOf(rows: Element[][]): Inline[][][] {
    const cells = rows.map((row) =>
      row.map((cell) => ({
        content: this.#wordsOf(cell),
        columns: readSpan(cell.getAttribute('colspan'), MAX_COLUMNS),
        rows: readSpan(cell.getAttribute('rowspan')),
      })),
    )
    return placeCells(cells, [])
  }

  #wordsOf(element: Element): Inline[] {
    const words: Inline[] = []
    for (const child of element.childNodes) this.#addToLine(words, child)
    return onOneLine(this.#linesIn(words))
  }

  #linesIn(words: Inline[]): Inline[][] {
    return splitAtBreaks(withLink(this.#linkAround, words)).map(tidyWords)
  }

  #addToLine(line: Inline[], node: Node): void {
    this.#addInline(line, node, withFormattingAround(node, this.#inline(node)))
  }

  #inlinesIn(element: Element): Inline[] {
    const all: Inline[] = []
    for (const child of element.childNodes) this.#addInline(all, child)
    return all
  }

  /** Text from separate lines, such as the paragraphs in a table cell, is joined with spaces. */
  #addInline(line: Inline[], node: Node, words = this.#inline(node)): void {
    if (words.length === 0) return
    const isApart = [node, node.previousSibling].some(isOnItsOwn)
    if (isApart && !areSeparated(line.slice(-1), words)) line.push(text(' '))
    line.push(...words)
  }

  #inline(node: Node): Inline[] {
    if (node.nodeType === Node.TEXT_NODE) {
      const written = node.textContent ?? ''
      const lines = keepsLineBreaks(node.parentElement) ? written.split(/\r?\n/) : [written]
      return lines.flatMap((line, index) => {
        const words = line.replace(/[\s\u00a0]+/g, ' ')
        return [...(index > 0 ? [BREAK] : []), ...(words === '' ? [] : [text(words)])]
      })
    }
    if (!isStyled(node) || isLeftOut(node)) return []
    // Drawings can contain words.
    if (node instanceof SVGElement) return this.#inlinesIn(node)
    if (node.localName === 'br') return [BREAK]
    if (node.localName === 'img') return this.#picture(node)
    if (node.localName === 'code' || node.localName === 'kbd') {
      const code = node.textContent?.replace(/\s+/g, ' ') ?? ''
      return code.trim() === '' ? [] : [{ type: 'code', text: code }]
    }
    const writeShifted = writerOfShifted(node)
    if (writeShifted) {
      const shifted = writeShifted(node.textContent, {
        before: node.previousSibling?.textContent ?? '',
        after: node.nextSibling?.textContent ?? '',
      })
      if (shifted !== node.textContent) return [text(shifted)]
    }
    const inner = this.#inlinesIn(node)
    return inner.length === 0 ? [] : withFormatting(node, inner)
  }

  #picture(image: HTMLElement): Inline[] {
    // Word processors draw an item's checkbox as a picture.
    if (image.matches('[role=checkbox] > :first-child')) return []
    const shown = image.getAttribute('src') ?? ''
    const { src = '', lazySrc = '' } = image.dataset
    const ownSource = PLACEHOLDER.test(shown) ? '' : shown
    const source = [shown, src, lazySrc].find(isOnWeb) ?? ownSource
    const caption = (image.getAttribute('alt') || image.title).replace(/\s+/g, ' ').trim()
    if (EMOJI_CAPTION.test(caption)) return [text(caption)]
    if (/^data:image\//i.test(source)) {
      const id = crypto.randomUUID()
      this.pictures.push({ id, ...pictureInAddress(source, this.pictures.length) })
      return [{ type: 'image', src: fileLink(id), alt: caption }]
    }
    // Word processors give the addresses of files, which this page can't read.
    if (!caption && !isOnWeb(source) && !/^file:/i.test(source)) return []
    const label = text(caption || 'Picture')
    // A link can't contain another one.
    if (!isOnWeb(source) || linkOf(image.closest('a'))) return [label]
    // Link to pictures on other websites. If the note loaded them, those websites would learn who reads it.
    return [{ type: 'link', href: source, children: [label] }]
  }
}

/** The pixel or empty drawing that pages show until a picture has loaded. */
const PLACEHOLDER = /^data:image\/(?:gif|svg).{0,150}$/i

const isOnWeb = (address: string) => /^https?:/i.test(address)

/** A cell in a note has only one line, so longer texts would lose their paragraphs. */
const MAX_CELL_LENGTH = 2000

function isTooLongForCell({ textContent }: Element): boolean {
  return textContent.replace(/\s+/g, ' ').length > MAX_CELL_LENGTH
}

/** Browsers have the same limit for columns. */
const MAX_COLUMNS = 1000

function areSeparated(before: Inline[], after: Inline[]): boolean {
  return /(?:^|\s)$/.test(inlinePlainText(before)) || /^\s/.test(inlinePlainText(after))
}

const BREAK: Inline = { type: 'break' }

/** Formatting that contains a line break continues on both lines. */
function splitAtBreaks(words: readonly Inline[]): Inline[][] {
  const lines: Inline[][] = [[]]
  for (const node of words) {
    const [first = [], ...others] = linesWithin(node)
    lines.at(-1)?.push(...first)
    lines.push(...others)
  }
  return lines
}

function linesWithin(node: Inline): Inline[][] {
  if (node.type === 'break') return [[], []]
  if (!('children' in node)) return [[node]]
  return splitAtBreaks(node.children).map((children) =>
    inlinePlainText(children).trim() === '' ? children : [{ ...node, children }],
  )
}

function tidyWords(words: Inline[]): Inline[] {
  return withAddressesAsLinks(trimInlineEdges(normalizeInlines(words)))
}

function withoutStrike(node: Inline): Inline[] {
  return node.type === 'del' ? node.children : [node]
}

function text(words: string): Inline {
  return { type: 'text', text: words }
}

function line(children: Inline[]): Block {
  return { type: 'paragraph', children }
}

/** Items and quotes can't contain headings, so those become bold. */
function shortLinesOf(block: Block): Inline[][] {
  if (block.type !== 'heading') return linesOf(block)
  return [[{ type: 'strong', children: block.children }]]
}

const isQuote = (block: Block) =>
  block.type === 'quote' || (block.type === 'raw' && block.reason === 'complex-blockquote')

/** Keeps quotes inside quotes, because they tell who wrote what in a mail. */
function quoteAround(content: readonly Block[]): Block {
  const blocks = content.flatMap((block): Block[] =>
    isQuote(block)
      ? [block]
      : shortLinesOf(block).map((children) => ({ type: 'paragraph', children })),
  )
  const source = serializeMarkdown({ blocks })
    .replace(/^(?=.)/gm, '> ')
    .replace(/^$/gm, '>')
  return { type: 'raw', reason: 'complex-blockquote', source }
}

/** Words and other elements between the items of a list become items too. */
function itemsOf(block: Block): ListItem[] {
  if (block.type === 'list') return block.items
  return shortLinesOf(block)
    .filter((children) => children.length > 0)
    .map((children) => ({ checked: null, children, sublists: [] }))
}

/** Word processors write a no-break space into items that somebody left empty. */
function isEmptyItem({ textContent }: Element, { checked, children, sublists }: ListItem): boolean {
  return (
    checked === null &&
    children.length === 0 &&
    sublists.length === 0 &&
    !textContent.includes('\u00a0')
  )
}

function emptyList(ordered: boolean): ListBlock {
  return { type: 'list', ordered, start: 1, items: [] }
}

/** Some programs write a list for each item, or a new one after nested items. */
function joinLists(blocks: readonly Block[]): Block[] {
  const joined: Block[] = []
  for (const block of blocks) {
    const last = joined.at(-1)
    const continues =
      last?.type === 'list' &&
      block.type === 'list' &&
      last.ordered === block.ordered &&
      (!last.ordered || last.start + last.items.length === block.start)
    if (continues) last.items.push(...block.items)
    else joined.push(block)
  }
  return joined
}

function styledItemLevel(element: Element): number {
  return Number(/mso-list:[^;]*level(\d)/i.exec(styleOf(element))?.[1] ?? 0)
}

const hasSeveralLines = (code: string) => code.trim().includes('\n')

/** Removes the box of a checklist item that some programs write as text, as in "[ ] Call Tom". Null if there is none. */
function takeWrittenBox(item: Element): string | null {
  const texts = item.ownerDocument.createTreeWalker(item, NodeFilter.SHOW_TEXT)
  let first = texts.nextNode()
  while (first && first.textContent?.trim() === '') first = texts.nextNode()
  const [, box, words = ''] = /^\s*(\[[ xX]\]|[☐☑])\s+(.*)/s.exec(first?.textContent ?? '') ?? []
  if (!first || box === undefined) return null
  first.textContent = words
  return box
}

/** `number` can also be a letter. */
type StyledItem = { level: number; number: string | null; children: Inline[] }

function listsOf(items: readonly StyledItem[]): ListBlock[] {
  const lists: ListBlock[] = []
  const open: { level: number; list: ListBlock }[] = []
  for (const { level, number, children } of items) {
    const ordered = number !== null
    while ((open.at(-1)?.level ?? 0) > level) open.pop()
    let list = open.at(-1)
    if (!list || list.level < level || list.list.ordered !== ordered) {
      if (list?.level === level) open.pop()
      const parent = open.at(-1)?.list.items.at(-1)
      // A list goes on counting after a paragraph between its items.
      list = { level, list: { ...emptyList(ordered), start: positionOf(number ?? '') } }
      ;(parent?.sublists ?? lists).push(list.list)
      open.push(list)
    }
    // Numbers can skip some, or begin again.
    const written = Number(number) || undefined
    list.list.items.push({ checked: null, number: written, children, sublists: [] })
  }
  return lists
}

const ROMAN_NUMBERS = ['i', 'ii', 'iii', 'iv', 'v', 'vi', 'vii', 'viii', 'ix', 'x']

/** The position of an item in its list. An "i" is read as a Roman number, because few lists have nine items. */
function positionOf(number: string): number {
  const letters = number.toLowerCase()
  const position = Number(number) || ROMAN_NUMBERS.indexOf(letters) + 1
  return position || (/^[a-z]$/.test(letters) ? letters.charCodeAt(0) - 96 : 1)
}

function withoutEmptyEdges(blocks: Block[]): Block[] {
  const isFull = (block: Block) => block.type !== 'paragraph' || block.children.length > 0
  const last = blocks.findLastIndex(isFull)
  return blocks.slice(Math.max(0, blocks.findIndex(isFull)), last + 1)
}
