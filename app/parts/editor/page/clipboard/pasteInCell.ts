import type { EditorState } from '@codemirror/state'
import type { EditorView } from '@codemirror/view'
import { linkedFileIds } from '@fendles/core/files/fileLinks'
import type { Block, TableBlock } from '@fendles/core/note-text/document'
import { parseTagsAsText } from '@fendles/core/note-text/reader'
import { textFromElsewhere } from '@fendles/core/note-text/textFromElsewhere'
import { trimInlineEdges } from '@fendles/core/note-text/tidyInlines'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import { isFileHere } from '../filesInText'
import { linkSelected } from '../setLink'
import { linesOf, onOneLine } from './blockLines'
import { markdownIn } from './clipboardContent'
import { readPastedHtml } from './pastedHtml'

type PasteOptions = { cell: EditorView; note: EditorState; addRows(pasted: TableBlock): void }

/**
 * Pastes words into a cell with their formatting and links, and a table as further rows. Returns false if the cell
 * should get the plain text instead: if there is nothing else, or if it contains a file that the note doesn't have yet.
 */
export function pasteInCell(event: ClipboardEvent, { cell, note, addRows }: PasteOptions): boolean {
  const text = event.clipboardData?.getData('text/plain') ?? ''
  if (linkSelected(cell, text)) return true
  const html = event.clipboardData?.getData('text/html') ?? ''
  const copied = markdownIn(html)
  const blocks =
    copied === null ? readPastedHtml(textFromElsewhere(html)).blocks : parseTagsAsText(copied)
  const children = trimInlineEdges(onOneLine(blocks.flatMap(linesOf)))
  const words = serializeMarkdown({ blocks: [{ type: 'paragraph', children }] })
  if (words === '' || !linkedFileIds(words).every((id) => isFileHere(note, id))) return false
  const table = onlyTableIn(blocks)
  if (table) {
    addRows(table)
    cell.dispatch({ selection: { anchor: cell.state.doc.length } })
    return true
  }
  const insert = (/^\s/.test(text) ? ' ' : '') + words + (/\s$/.test(text) ? ' ' : '')
  cell.dispatch(cell.state.replaceSelection(insert), {
    scrollIntoView: true,
    userEvent: 'input.paste',
  })
  return true
}

/** Returns null for a single cell, which spreadsheets also copy as a table. */
function onlyTableIn(blocks: readonly Block[]): TableBlock | null {
  const isEmptyLine = (block: Block) => block.type === 'paragraph' && block.children.length === 0
  const [table, ...others] = blocks.filter((block) => !isEmptyLine(block))
  if (table?.type !== 'table' || others.length > 0) return null
  return table.header.length + table.rows.length > 1 ? table : null
}
