import { cellsOfRow } from '../note-text/reading/tableRows'
import { CODE_SPAN } from './outsideCode'

/** The header of a Markdown table, the line below it, and the rows. */
const TABLE =
  /^([ \t]*\|.*\|)[ \t]*\n([ \t]*\|(?:[ \t]*:?-+:?[ \t]*\|)+)[ \t]*\n((?:[ \t]*\|.*(?:\n|$))+)/gm

/**
 * Adds columns to tables in which a row has more cells than the header. Other editors hide these cells. Notes hide nothing,
 * so they would show the whole table as typed.
 */
export function widenTables(text: string): string {
  return text.replace(TABLE, (_table, header: string, rule: string, rows: string) => {
    const columns = cellsOfRow(header).cells.length
    let widest = columns
    const lines = rows.split('\n').map((row) => {
      if (cellsOfRow(row).cells.length <= columns) return row
      const { cells } = cellsOfRow(row.replace(CODE_SPAN, escapeBars))
      const filled = cells.findLastIndex((cell) => cell.trim() !== '') + 1
      widest = Math.max(widest, filled)
      return `|${cells.slice(0, Math.max(columns, filled)).join('|')}|`
    })
    const added = widest - columns
    return [header + ' |'.repeat(added), rule + '---|'.repeat(added), ...lines].join('\n')
  })
}

/** People don't mean a new cell by a "|" in code, such as "`string|null`". */
const escapeBars = (code: string) => code.replace(/(?<!\\)\|/g, '\\|')
