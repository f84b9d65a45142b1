/** The distance between the dots. */
export const PAPER_CELL = 20

/** The pattern repeats, so the dots never move further than one cell. */
export function paperShift(offset: number): number {
  'worklet'
  return ((offset % PAPER_CELL) + PAPER_CELL) % PAPER_CELL
}
