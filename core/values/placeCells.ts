export type SpanningCell<Content> = { content: Content; columns: number; rows: number }

/**
 * Gives every cell of an HTML table the column where browsers show it. If a cell spans several columns or rows, only the
 * first contains its content, and the others are `empty`.
 */
export function placeCells<Content>(
  rows: readonly (readonly SpanningCell<Content>[])[],
  empty: Content,
): Content[][] {
  /** For each column, the first row that no cell from above reaches. */
  const freeFrom: number[] = []
  const placed = rows.map((cells, row) => {
    const line: Content[] = []
    let column = 0
    for (const cell of cells) {
      while ((freeFrom[column] ?? 0) > row) column++
      line[column] = cell.content
      const end = column + cell.columns
      while (column < end) freeFrom[column++] = row + cell.rows
    }
    return line
  })
  const width = placed.reduce((widest, line) => Math.max(widest, line.length), 0)
  return placed.map((line) => Array.from({ length: width }, (_, column) => line[column] ?? empty))
}

/** Reads an attribute such as `rowspan`. Invalid values count as 1, as in browsers. */
export function readSpan(value: string | null | undefined, max = Infinity): number {
  const span = Number.parseInt(value ?? '', 10) || 1
  return Math.min(Math.max(span, 1), max)
}
