/** A "|" that isn't escaped with a backslash. */
const DIVIDER = /(?<=(?<!\\)(?:\\\\)*)\|/

/** The outer "|" of a table row are optional. */
export function cellsOfRow(row: string): { start: number; cells: string[] } {
  const cells = row.split(DIVIDER)
  const [first = ''] = cells
  const hasOpeningBar = cells.length > 1 && first.trim() === ''
  if (hasOpeningBar) cells.shift()
  const hasClosingBar = cells.length > 1 && cells.at(-1)?.trim() === ''
  if (hasClosingBar) cells.pop()
  return { start: hasOpeningBar ? first.length + 1 : 0, cells }
}

/** The lexer drops cells if a row has more of them than the header. */
export function tableRowsTooWide(source: string, columns: number): boolean {
  const rows = source.split('\n').slice(2)
  return rows.some((row) => row.includes('|') && cellsOfRow(row).cells.length > columns)
}
