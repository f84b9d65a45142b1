/** The side of one cell of the paper, with a dot in its middle. */
export const PAPER_CELL = 20

/** How far up the dots stand when the content is scrolled: they repeat, so never a whole cell. */
export function paperShift(offset: number): number {
  'worklet'
  return ((offset % PAPER_CELL) + PAPER_CELL) % PAPER_CELL
}
