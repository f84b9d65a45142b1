import { cellsOfRow } from '@fendles/core/note-text/reading/tableRows'
import { type Draft, throwUnmapped } from './draft'
import { writeInlineText } from './writeInlines'

const DELIMITER_ROW = 1

/** Writes a Markdown table as lines with tabs between the cells. */
export function writeTable(draft: Draft, columns: number): void {
  draft.eachLine((row, index) => {
    if (index === DELIMITER_ROW) draft.drop()
    else writeRow(draft, row, columns)
  })
}

function writeRow(draft: Draft, row: string, columns: number): void {
  const { start, cells } = cellsOfRow(row)
  if (cells.length !== columns) throwUnmapped()
  draft.drop(start)
  cells.forEach((cell, index) => {
    if (index > 0) draft.block('separator', () => draft.add('\t'))
    draft.block('table_cell', () => {
      draft.within(cell.length, () => writeInlineText(draft, { tableCell: true }))
    })
    draft.dropMatch(/^\|/)
  })
  draft.drop()
}
