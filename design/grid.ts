/** The layout grid, in points: six columns on a screen 393 points wide. */
export const grid = { screenWidth: 393, columns: 6, columnWidth: 53, gutter: 9, margin: 15 }

/** The width of `n` adjacent columns. */
export function span(n: number): number {
  if (!Number.isInteger(n) || n < 1 || n > grid.columns)
    throw new Error(`span(${n}): n must be an integer 1..${grid.columns}`)
  return n * grid.columnWidth + (n - 1) * grid.gutter
}
