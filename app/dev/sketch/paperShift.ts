/** The size of a cell of the paper, which has a dot in its middle. */
export const PAPER_CELL = 20

/** How far to move the dots for a scroll position. The pattern repeats, so this is always less than a cell. */
export function paperShift(offset: number): number {
  'worklet'
  return ((offset % PAPER_CELL) + PAPER_CELL) % PAPER_CELL
}
