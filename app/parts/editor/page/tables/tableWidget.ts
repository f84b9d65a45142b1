import { EditorView, runScopeHandlers, type ViewUpdate, WidgetType } from '@codemirror/view'
import { linkedFileId } from '@fendles/core/files/fileLinks'
import type { ColumnAlign, TableBlock } from '@fendles/core/note-text/document'
import { parseTagsAsText } from '@fendles/core/note-text/reader'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import type { Pictures } from '../filesInText'
import { nextLine } from '../linesIn'
import { beginsUndoStep } from '../undoSteps'
import { editsOfCell, openCellEditor, showInCell } from './cellEditor'
import { renderCellText } from './renderCellText'
import { tableWithRows } from './tableWithRows'

/**
 * `at` is where `text` begins. `from` and `to` include the spaces around it. All three are offsets
 * in the table's Markdown.
 */
export type TableCell = { text: string; at: number; from: number; to: number; align: ColumnAlign }

/** What stands before each line of a table in a list item. */
export const indentOf = (table: string) => /^[ \t]*/.exec(table)?.[0] ?? ''

/** The latest widget of each table, by the table's element. Each change creates a new widget, but the element stays. */
const widgets = new WeakMap<HTMLElement, TableWidget>()
const rowsOf = (frame: HTMLElement) => widgets.get(frame)?.rows ?? []

/** `from` is where the cell begins in the table's Markdown, before the current update. */
type OpenCell = { frame: HTMLElement; editor: EditorView; from: number; column: number }

/** The cell that is being edited, while an update changes its table. */
let openInUpdate: OpenCell | null = null

type TableState = {
  pictures: Pictures
  mayWrite: boolean
  /** The widget draws the selection itself, because browsers don't always highlight a table at the edge of it. */
  isSelected: boolean
}

export class TableWidget extends WidgetType {
  constructor(
    readonly source: string,
    readonly rows: TableCell[][],
    readonly state: TableState,
  ) {
    super()
  }

  override eq({ source, state }: TableWidget): boolean {
    const { pictures, mayWrite, isSelected } = this.state
    const isSame = source === this.source && state.pictures.size === pictures.size
    return isSame && state.mayWrite === mayWrite && state.isSelected === isSelected
  }

  override get estimatedHeight(): number {
    return this.rows.length * 40
  }

  override toDOM(view: EditorView): HTMLElement {
    const frame = document.createElement('div')
    frame.className = 'table'
    frame.classList.toggle('selected', this.state.isSelected)
    widgets.set(frame, this)
    const table = frame.appendChild(document.createElement('table'))
    // Tables in Hebrew, for example, start on the right. Each cell has its own text direction.
    table.dir = 'auto'
    for (const index of this.rows.keys()) drawRow(table, { frame, view, index })
    showPictures(frame)
    this.#letTabStop(frame)
    return frame
  }

  /** Updates the table without interrupting somebody who is editing a cell. */
  override updateDOM(frame: HTMLElement, view: EditorView): boolean {
    const table = frame.querySelector('table')
    const before = widgets.get(frame)
    if (!table || !before) return false
    openInUpdate = openCellIn(frame) ?? openInUpdate
    frame.classList.toggle('selected', this.state.isSelected)
    widgets.set(frame, this)
    const columnsOf = (cells: TableCell[] = []) => JSON.stringify(cells.map(({ align }) => align))
    while (table.rows.length > this.rows.length) table.deleteRow(-1)
    for (const [index, cells] of this.rows.entries()) {
      const cellsBefore = before.rows[index]
      const isSameShape = columnsOf(cells) === columnsOf(cellsBefore)
      if (!isSameShape || before.state.mayWrite !== this.state.mayWrite) {
        table.rows[index]?.remove()
        drawRow(table, { frame, view, index })
        continue
      }
      for (const [column, { text }] of cells.entries()) {
        const cell = cellAt(frame, index, column)
        // `updateOpenCell` updates the cell that is being edited.
        if (cell && text !== cellsBefore?.[column]?.text && !EditorView.findFromDOM(cell)) {
          drawCell(cell, text)
        }
      }
    }
    showPictures(frame)
    this.#letTabStop(frame)
    return true
  }

  /** In a note that can't be edited, Tab stops at links and pictures. */
  #letTabStop(frame: HTMLElement): void {
    if (this.state.mayWrite) return
    for (const link of frame.querySelectorAll<HTMLElement>('[data-href]')) link.tabIndex = 0
  }

  /** Cells handle their own events, except presses on links, which work as in other text. */
  override ignoreEvent({ target }: Event): boolean {
    return !(target instanceof Element && target.closest('[data-href]'))
  }
}

function openCellIn(frame: HTMLElement): OpenCell | null {
  const cell = frame.querySelector('.cm-editor')?.closest<HTMLTableCellElement>('td, th')
  const row = cell?.closest('tr')
  const editor = cell && EditorView.findFromDOM(cell)
  if (!row || !editor) return null
  const column = cell.cellIndex
  const { from = 0 } = rowsOf(frame)[row.rowIndex]?.[column] ?? {}
  return { frame, editor, from, column }
}

/**
 * Updates the cell that is being edited. If rows or columns were added or removed, moves the editor
 * to the cell's new place. Must run after `updateDOM`.
 */
export function updateOpenCell(update: ViewUpdate): void {
  if (!openInUpdate) return
  const { frame, editor, from, column } = openInUpdate
  openInUpdate = null
  const { view, changes } = update
  const start = view.posAtDOM(frame)
  const at = changes.mapPos(changes.invertedDesc.mapPos(start, 1) + from, 1) - start
  const rows = rowsOf(frame)
  const index = rows.findLastIndex(([first]) => first && first.from <= at)
  const found = rows[index]?.findIndex((cell) => cell.from <= at && at <= cell.to) ?? -1
  const place = { frame, view, index, column: found === -1 ? column : found }
  const current = rows[index]?.[place.column]
  if (current && cellAt(frame, index, place.column)?.contains(editor.dom)) {
    showInCell(editor, { from: start + current.from, to: start + current.to }, update)
  } else moveEditor(editor, place)
}

function moveEditor(editor: EditorView, place: CellContext): void {
  const { doc, selection } = editor.state
  const opened = openCell(place)
  opened?.focus()
  const left = editor.dom.closest<HTMLTableCellElement>('td, th')
  const row = left?.closest('tr')
  editor.destroy()
  if (left && row) drawCell(left, rowsOf(place.frame)[row.rowIndex]?.[left.cellIndex]?.text ?? '')
  if (!opened || opened.state.sliceDoc().trimEnd() !== doc.toString().trimEnd()) return
  // Restore the selection, and spaces at the end, which aren't saved in the note.
  opened.dispatch({ changes: { from: 0, to: opened.state.doc.length, insert: doc }, selection })
}

function drawRow(table: HTMLTableElement, { frame, view, index }: Omit<CellContext, 'column'>) {
  const row = table.insertRow(index)
  for (const [column, { text, align }] of rowsOf(frame)[index]?.entries() ?? []) {
    const cell = row.appendChild(document.createElement(index === 0 ? 'th' : 'td'))
    cell.style.textAlign = align ?? ''
    drawCell(cell, text)
    if (!view.state.readOnly) makeEditable(cell, { frame, view, index, column })
  }
}

/** `frame` is the table's element, `view` the note's editor, and `index` the row. */
type CellContext = { frame: HTMLElement; view: EditorView; index: number; column: number }

function makeEditable(cell: HTMLElement, context: CellContext): void {
  cell.addEventListener('mousedown', (event) => {
    const isLink = event.target instanceof Element && event.target.closest('[data-href]')
    if (event.button !== 0 || isLink || EditorView.findFromDOM(cell)) return
    event.preventDefault()
    // The new editor takes the focus and places the caret where the person pressed.
    openCell(context)?.contentDOM.dispatchEvent(new MouseEvent(event.type, event))
  })
}

/** Only the cell that is being edited has an editor, so that long tables stay fast. */
function openCell(context: CellContext): EditorView | null {
  const { frame, view, index, column } = context
  const cell = cellAt(frame, index, column)
  if (!cell || view.state.readOnly) return null
  const currentCell = () => rowsOf(frame)[index]?.[column]
  /** Whether "Undo" takes back the next change separately from those before it. */
  let beginsStep = true
  const editor = openCellEditor({
    text: currentCell()?.text ?? '',
    note: view,
    onKey: (event) =>
      event.ctrlKey || event.metaKey
        ? /^[zy]$/i.test(event.key) && runScopeHandlers(view, event, 'editor')
        : moveFrom(context, event),
    onChange(transactions) {
      beginsStep ||= transactions.some(beginsUndoStep)
      const before = currentCell()
      // If only the caret has moved, don't write anything, because `editsOfCell` also tidies up
      // Markdown that somebody wrote by hand.
      const change = transactions.findLast(({ docChanged }) => docChanged)
      if (!before || !change) return
      const start = view.posAtDOM(frame) + before.at
      const edits = editsOfCell(before.text, change)
      if (edits.length === 0) return
      const changes = edits.map(({ from, to, insert }) => ({
        from: start + from,
        to: start + to,
        insert,
      }))
      view.dispatch({ changes, userEvent: beginsStep ? 'cell.step' : 'cell' })
      beginsStep = false
    },
    onBlur() {
      // Keep the editor if another app or window is in front.
      if (document.activeElement === editor.contentDOM) return
      editor.destroy()
      drawCell(cell, currentCell()?.text ?? '')
      showPictures(frame)
    },
    addRows: (pasted) => addRows(context, pasted),
  })
  cell.replaceChildren(editor.dom)
  showPictures(frame)
  return editor
}

function addRows({ frame, view, index, column }: CellContext, pasted: TableBlock): void {
  const source = widgets.get(frame)?.source ?? ''
  const indent = indentOf(source)
  const [table] = parseTagsAsText(source.slice(indent.length).replaceAll(`\n${indent}`, '\n'))
  if (table?.type !== 'table') return
  const blocks = [tableWithRows(table, pasted, { row: index, column })]
  const start = view.posAtDOM(frame)
  const changed = indent + serializeMarkdown({ blocks }).replaceAll('\n', `\n${indent}`)
  const changes = diffToEdits(source, changed).map(({ from, to, insert }) => ({
    from: start + from,
    to: start + to,
    insert,
  }))
  view.dispatch({ changes, userEvent: 'input.paste' })
}

function moveFrom(
  { frame, view, index, column }: CellContext,
  { key, shiftKey }: KeyboardEvent,
): boolean {
  const rows = rowsOf(frame)
  const isLast = index === rows.length - 1
  const isEmptyRow = index > 0 && rows[index]?.every(({ text }) => text === '')
  // People often add a row at the end by accident, with Tab or Enter. Backspace removes an empty row, and Enter removes
  // it if it is the last.
  if (isEmptyRow && (key === 'Backspace' || (key === 'Enter' && isLast))) {
    removeRow(frame, view, index)
    if (key === 'Enter') return leave(frame, view, 1)
    return goTo(frame, view, index - 1, column)
  }
  const width = rows[index]?.length ?? 1
  const order = index * width + column + (shiftKey ? -1 : 1)
  if (key === 'Tab') return goTo(frame, view, Math.floor(order / width), order % width)
  if (key === 'ArrowDown' && isLast) return leave(frame, view, 1)
  if (key === 'Enter' || key === 'ArrowDown') return goTo(frame, view, index + 1, column)
  if (key !== 'ArrowUp') return false
  return index === 0 ? leave(frame, view, -1) : goTo(frame, view, index - 1, column)
}

type Corner = { row: 'first' | 'last'; column: 'first' | 'last' }

/** Moves the caret into a cell of the table that begins at this offset. */
export function goIntoTable(view: EditorView, at: number, { row, column }: Corner): boolean {
  const frames = [...view.contentDOM.querySelectorAll<HTMLElement>('.table')]
  const frame = frames.find((table) => view.posAtDOM(table) === at)
  if (!frame || view.state.readOnly) return false
  const rows = rowsOf(frame)
  const index = row === 'first' ? 0 : rows.length - 1
  return goTo(frame, view, index, column === 'first' ? 0 : (rows[index]?.length ?? 1) - 1)
}

/** An index past the last row adds a row. */
function goTo(frame: HTMLElement, view: EditorView, index: number, column: number): boolean {
  const rows = rowsOf(frame)
  if (index < 0) return leave(frame, view, -1)
  if (index >= rows.length) {
    const indent = indentOf(widgets.get(frame)?.source ?? '')
    const row = `\n${indent}|${'  |'.repeat(rows[0]?.length ?? 1)}`
    view.dispatch({ changes: { from: endOf(frame, view), insert: row }, userEvent: 'input' })
  }
  const cell = openCell({ frame, view, index, column })
  cell?.focus()
  cell?.dispatch({ effects: EditorView.scrollIntoView(cell.state.doc.length) })
  return true
}

function removeRow(frame: HTMLElement, view: EditorView, index: number): void {
  const [first] = rowsOf(frame)[index] ?? []
  if (!first) return
  const { from, to } = view.state.doc.lineAt(view.posAtDOM(frame) + first.at)
  view.dispatch({ changes: { from: from - 1, to }, userEvent: 'delete' })
}

function leave(frame: HTMLElement, view: EditorView, side: -1 | 1): boolean {
  const { doc } = view.state
  const edge = side === 1 ? endOf(frame, view) : view.posAtDOM(frame)
  const next = nextLine(view.state, doc.lineAt(edge), side)
  if (next) {
    view.dispatch({
      selection: { anchor: side === 1 ? next.from : next.to },
      scrollIntoView: true,
    })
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

/** Uses `source`, because `rows` doesn't include the line of dashes below the header. */
function endOf(frame: HTMLElement, view: EditorView): number {
  return view.posAtDOM(frame) + (widgets.get(frame)?.source.length ?? 0)
}

function cellAt(frame: HTMLElement, index: number, column: number): HTMLElement | undefined {
  return frame.querySelector('table')?.rows[index]?.cells[column]
}

function drawCell(cell: HTMLElement, text: string): void {
  cell.replaceChildren(...renderCellText(text))
}

function showPictures(frame: HTMLElement): void {
  for (const holder of frame.querySelectorAll<HTMLElement>('.small-picture:empty')) {
    const picture = widgets
      .get(frame)
      ?.state.pictures.get(linkedFileId(holder.dataset.href ?? '') ?? '')
    if (!picture) continue
    const image = document.createElement('img')
    image.alt = ''
    image.src = picture
    holder.append(image)
  }
}
