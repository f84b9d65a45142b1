/** The distance between the dots. */
export const PAPER_CELL = 20

/**
 * How far up to move the dots when the page has scrolled by `offset`. The pattern repeats, so they
 * never move further than one cell.
 */
export function paperShift(offset: number): number {
  'worklet'
  return ((offset % PAPER_CELL) + PAPER_CELL) % PAPER_CELL
}
