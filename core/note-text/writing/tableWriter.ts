/*
 * Writes a table as a header line, a delimiter line and one line per row, and records where each
 * cell's text begins. The header sets the number of columns: missing cells are written empty, and
 * surplus ones are dropped.
 */
import type { ColumnAlign, Inline, TableBlock } from '../document'
import { writeLine } from '../lines/lineWriter'
import type { WriteContext } from '../lines/writeContext'

type CellSpot = { path: number[]; line: number; col: number; length: number }

const DELIMITERS: Record<NonNullable<ColumnAlign>, string> = {
  left: ':---',
  center: ':---:',
  right: '---:',
}

export function tableLines(
  { header, rows, align }: TableBlock,
  context: WriteContext,
): { lines: string[]; spots: CellSpot[] } {
  const spots: CellSpot[] = []
  const writeRow = (cells: readonly Inline[][], row: number): string => {
    let col = 1
    const texts = header.map((_, column) => {
      const cell = cells[column] ?? []
      const text = writeLine(cell, { ...context, table: true }).text.replaceAll('\n', ' ')
      const { length } = text
      const line = row === 0 ? 0 : row + 1
      spots.push({ path: [row, column], line, col: length > 0 ? col + 1 : col, length })
      // Moves past the cell and its closing pipe: "abc" takes 6 characters with its two spaces, an
      // empty cell takes 2.
      col += length > 0 ? length + 3 : 2
      return length > 0 ? ` ${text} ` : ' '
    })
    return `|${texts.join('|')}|`
  }
  const delimiters = header.map((_, column) => {
    const side = align?.[column]
    return side ? DELIMITERS[side] : '---'
  })
  const headerLine = writeRow(header, 0)
  const bodyLines = rows.map((cells, index) => writeRow(cells, index + 1))
  return { lines: [headerLine, `| ${delimiters.join(' | ')} |`, ...bodyLines], spots }
}
