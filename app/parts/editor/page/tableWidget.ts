import { type EditorView, runScopeHandlers, WidgetType } from '@codemirror/view'
import { linkedFileId } from '@fendles/core/files/fileLinks'
import type { ColumnAlign, ImageNode, Inline } from '@fendles/core/note-text/document'
import { parseInlineText } from '@fendles/core/note-text/reading/inlineReader'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import type { TextEdit } from '@fendles/core/text-merge/textEdits'
import type { Pictures } from './filesInText'

/** A cell's Markdown, and where it stands in its table's text. */
export type TableCell = { text: string; at: number; align: ColumnAlign }

/** What each drawn table shows now, for cells that are being written in. */
const widgets = new WeakMap<HTMLElement, TableWidget>()
const rowsOf = (frame: HTMLElement) => widgets.get(frame)?.rows ?? []

/** A drawn table whose cells can be written in. */
export class TableWidget extends WidgetType {
  constructor(
    readonly source: string,
    readonly rows: TableCell[][],
    /** Those in its cells that have come from the app. */
    readonly pictures: Pictures,
    readonly mayWrite: boolean,
  ) {
    super()
  }

  override eq({ source, pictures, mayWrite }: TableWidget): boolean {
    const isSame = source === this.source && pictures.size === this.pictures.size
    return isSame && mayWrite === this.mayWrite
  }

  override get estimatedHeight(): number {
    return this.rows.length * 40
  }

  override toDOM(view: EditorView): HTMLElement {
    const frame = document.createElement('div')
    frame.className = 'table'
    widgets.set(frame, this)
    frame.append(drawTable(frame, view))
    showPictures(frame)
    return frame
  }

  /** Keeps the cell in which someone writes. */
  override updateDOM(frame: HTMLElement, view: EditorView): boolean {
    const before = rowsOf(frame)
    widgets.set(frame, this)
    const shapeOf = (rows: TableCell[][]) =>
      JSON.stringify(rows.map((row) => row.map(({ align }) => align)))
    const couldWrite = frame.querySelector('[contenteditable]') !== null
    const isOther = shapeOf(before) !== shapeOf(this.rows) || couldWrite !== this.mayWrite
    if (isOther) redraw(frame, view)
    else {
      for (const [index, cells] of this.rows.entries()) {
        for (const [column, { text }] of cells.entries()) {
          const cell = cellAt(frame, index, column)
          if (cell && text !== before[index]?.[column]?.text) drawCell(cell, text)
        }
      }
    }
    showPictures(frame)
    return true
  }

  /** Cells are written in without the editor's help. What leads elsewhere does so as in other words. */
  override ignoreEvent({ target }: Event): boolean {
    return !(target instanceof Element && target.closest('[data-href]'))
  }
}

/** Draws a table that has other rows now, and keeps the keyboard up. */
function redraw(frame: HTMLElement, view: EditorView): void {
  const cell = document.activeElement?.closest('td, th')
  const row = frame.contains(cell ?? null) ? cell?.closest('tr') : null
  const column = cell instanceof HTMLTableCellElement ? cell.cellIndex : 0
  const index = row?.rowIndex
  frame.replaceChildren(drawTable(frame, view))
  if (index === undefined) return
  cellAt(frame, Math.min(index, rowsOf(frame).length - 1), column)?.focus()
}

function drawTable(frame: HTMLElement, view: EditorView): HTMLElement {
  const table = document.createElement('table')
  // A Hebrew table starts on the right. Each cell keeps the direction of its own words.
  table.dir = 'auto'
  for (const [index, cells] of rowsOf(frame).entries()) {
    const row = table.insertRow()
    for (const [column, { text, align }] of cells.entries()) {
      const cell = row.appendChild(document.createElement(index === 0 ? 'th' : 'td'))
      cell.style.textAlign = align ?? ''
      drawCell(cell, text)
      if (!view.state.readOnly) letWrite(cell, { frame, view, index, column })
    }
  }
  return table
}

type CellContext = { frame: HTMLElement; view: EditorView; index: number; column: number }

function letWrite(cell: HTMLElement, context: CellContext): void {
  const { frame, view, index, column } = context
  const shown = () => rowsOf(frame)[index]?.[column]
  cell.contentEditable = 'plaintext-only'
  let isFirstKey = true
  cell.addEventListener('focus', () => {
    isFirstKey = true
    drawCell(cell, shown()?.text ?? '')
  })
  cell.addEventListener('blur', () => {
    drawCell(cell, shown()?.text ?? '')
    showPictures(frame)
  })
  cell.addEventListener('input', () => {
    const known = shown()
    if (!known) return
    const start = view.posAtDOM(frame) + known.at
    // Only what changed: others may write in the same cell.
    const edits = diffToEdits(known.text, textIn(cell))
    if (edits.length === 0) return
    view.dispatch({
      changes: edits.map(({ from, to, insert }) => ({
        from: start + from,
        to: start + to,
        insert,
      })),
      userEvent: isFirstKey ? 'input.cell' : 'input.type',
    })
    isFirstKey = false
  })
  cell.addEventListener('keydown', (event) => {
    if (event.isComposing) return
    const isHandled =
      event.ctrlKey || event.metaKey
        ? /^[zy]$/i.test(event.key) && runScopeHandlers(view, event, 'editor')
        : moveFrom(context, event)
    if (isHandled) event.preventDefault()
  })
}

/** What stands in a cell, as it is written between two bars. */
function textIn(cell: HTMLElement): string {
  return (cell.textContent ?? '')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/(?<!\\)\|/g, '\\|')
}

function moveFrom(
  { frame, view, index, column }: CellContext,
  { key, shiftKey }: KeyboardEvent,
): boolean {
  const rows = rowsOf(frame)
  const width = rows[index]?.length ?? 1
  const order = index * width + column + (shiftKey ? -1 : 1)
  if (key === 'Tab') return goTo(frame, view, Math.floor(order / width), order % width)
  if (key === 'Enter' || key === 'ArrowDown') {
    const isEnd = key === 'ArrowDown' && index === rows.length - 1
    return isEnd ? leave(frame, view, 1) : goTo(frame, view, index + 1, column)
  }
  if (key !== 'ArrowUp') return false
  return index === 0 ? leave(frame, view, -1) : goTo(frame, view, index - 1, column)
}

/** Below the last row, another one is made. */
function goTo(frame: HTMLElement, view: EditorView, index: number, column: number): boolean {
  const rows = rowsOf(frame)
  if (index < 0) return leave(frame, view, -1)
  if (index >= rows.length) {
    const row = `\n|${'  |'.repeat(rows[0]?.length ?? 1)}`
    view.dispatch({ changes: { from: endOf(frame, view), insert: row }, userEvent: 'input' })
  }
  const cell = cellAt(frame, index, column)
  cell?.focus()
  if (cell) getSelection()?.selectAllChildren(cell)
  getSelection()?.collapseToEnd()
  return true
}

/** Goes on writing above or below the table. */
function leave(frame: HTMLElement, view: EditorView, side: -1 | 1): boolean {
  const { doc } = view.state
  const edge = side === 1 ? endOf(frame, view) + 1 : view.posAtDOM(frame) - 1
  if (edge >= 0 && edge <= doc.length) {
    view.dispatch({ selection: { anchor: edge }, scrollIntoView: true })
  } else {
    const at = side === 1 ? doc.length : 0
    view.dispatch({
      changes: { from: at, insert: '\n' },
      selection: { anchor: side === 1 ? at + 1 : 0 },
      userEvent: 'input',
    })
  }
  view.focus()
  return true
}

/** Where the table's text ends. In a new table, that is behind the line of dashes, which isn't a row. */
function endOf(frame: HTMLElement, view: EditorView): number {
  return view.posAtDOM(frame) + (widgets.get(frame)?.source.length ?? 0)
}

function cellAt(frame: HTMLElement, index: number, column: number): HTMLElement | undefined {
  return frame.querySelector('table')?.rows[index]?.cells[column]
}

/** As Markdown where someone writes, and as what it means elsewhere. */
function drawCell(cell: HTMLElement, text: string): void {
  if (document.activeElement !== cell) {
    cell.replaceChildren(...drawn(parseInlineText(text, { tableCell: true }).nodes))
  } else if (textIn(cell) !== text || cell.childElementCount > 0) {
    const isDrawn = cell.childElementCount > 0
    const before = cell.textContent ?? ''
    // The note has no blank at a cell's end. Whoever just typed one goes on behind it.
    const blank = isDrawn ? '' : (/\s$/.exec(before)?.[0] ?? '')
    const words = text.replaceAll('\\|', '|') + blank
    const caret = isDrawn ? words.length : movedOffset(caretIn(cell), diffToEdits(before, words))
    cell.textContent = words
    getSelection()?.collapse(cell.firstChild ?? cell, caret)
  }
}

function caretIn(cell: HTMLElement): number {
  const range = document.createRange()
  const selection = getSelection()
  range.selectNodeContents(cell)
  if (selection?.focusNode) range.setEnd(selection.focusNode, selection.focusOffset)
  return range.toString().length
}

/** Where a place in a text is after edits, which leave it before what they write there. */
function movedOffset(offset: number, edits: readonly TextEdit[]): number {
  let moved = offset
  for (const { from, to, insert } of edits) {
    if (from < offset) moved += insert.length - (Math.min(to, offset) - from)
  }
  return moved
}

/** Fills the holders that `smallPicture` made, as far as their pictures have come. */
function showPictures(frame: HTMLElement): void {
  for (const holder of frame.querySelectorAll<HTMLElement>('.small-picture:empty')) {
    const picture = widgets.get(frame)?.pictures.get(linkedFileId(holder.dataset.href ?? '') ?? '')
    if (!picture) continue
    const image = document.createElement('img')
    image.alt = ''
    image.src = picture
    holder.append(image)
  }
}

function smallPicture({ src, alt }: ImageNode): HTMLElement {
  const holder = document.createElement('span')
  holder.className = 'small-picture'
  holder.role = 'img'
  holder.ariaLabel = alt || 'Picture'
  holder.dataset.href = src
  return holder
}

function drawn(nodes: readonly Inline[]): (Node | string)[] {
  return nodes.map((node) => {
    if (node.type === 'text') return node.text
    if (node.type === 'break') return document.createElement('br')
    if (node.type === 'image' && linkedFileId(node.src) !== null) return smallPicture(node)
    const element = document.createElement('span')
    element.className = node.type === 'highlight' ? `highlight ${node.color}` : node.type
    if (node.type === 'code') element.textContent = node.text
    else if (node.type === 'image') element.textContent = node.alt || 'Picture'
    else element.append(...drawn(node.children))
    if (node.type === 'link') element.dataset.href = node.href
    return element
  })
}
