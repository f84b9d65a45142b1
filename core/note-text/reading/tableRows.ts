/** A bar after an odd number of backslashes is part of the cell. */
const DIVIDER = /(?<=(?<!\\)(?:\\\\)*)\|/

/** The cells of a table's row, and where the first one starts: the bars at the ends can be missing. */
export function cellsOfRow(row: string): { start: number; cells: string[] } {
  const cells = row.split(DIVIDER)
  const [first = ''] = cells
  const hasOpeningBar = cells.length > 1 && first.trim() === ''
  if (hasOpeningBar) cells.shift()
  const hasClosingBar = cells.length > 1 && cells.at(-1)?.trim() === ''
  if (hasClosingBar) cells.pop()
  return { start: hasOpeningBar ? first.length + 1 : 0, cells }
}

/** The lexer drops the cells of a row that has more than the header. */
export function tableRowsTooWide(source: string, columns: number): boolean {
  const rows = source.split('\n').slice(2)
  return rows.some((row) => row.includes('|') && cellsOfRow(row).cells.length > columns)
}
