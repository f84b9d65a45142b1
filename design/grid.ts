/** The layout grid, in points: six columns on a screen 393 points wide. */
export const grid = { screenWidth: 393, columns: 6, columnWidth: 53, gutter: 9, margin: 15 }

/** The width of `n` adjacent columns. */
export function span(n: number): number {
  if (!Number.isInteger(n) || n < 1 || n > grid.columns)
    throw new Error(`span(${n}): n must be an integer 1..${grid.columns}`)
  return n * grid.columnWidth + (n - 1) * grid.gutter
}

/** The left edge of column `i`, from the screen's left edge. */
export function columnX(i: number): number {
  if (!Number.isInteger(i) || i < 0 || i >= grid.columns)
    throw new Error(`columnX(${i}): i must be an integer 0..${grid.columns - 1}`)
  return grid.margin + i * (grid.columnWidth + grid.gutter)
}

export const spans = { two: span(2), three: span(3), four: span(4), five: span(5), six: span(6) }
