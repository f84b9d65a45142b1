const MAX_CHIPS_ALL_SHOWN = 4
const SHOWN_BESIDE_COUNTER = 3

/** Never hides a single chip behind "+1". */
export function collapseLane(chipCount: number) {
  if (!Number.isInteger(chipCount) || chipCount < 0)
    throw new Error(`not a chip count: ${chipCount}`)
  if (chipCount <= MAX_CHIPS_ALL_SHOWN)
    return { visibleCount: chipCount, collapsedCount: 0, overflowLabel: null }
  const collapsedCount = chipCount - SHOWN_BESIDE_COUNTER
  return {
    visibleCount: SHOWN_BESIDE_COUNTER,
    collapsedCount,
    overflowLabel: `+${collapsedCount}`,
  }
}

/** The counter on a chip whose fendle includes this many nested fendles. */
export function rollUpCounter(subFendleCount: number): string | null {
  if (!Number.isInteger(subFendleCount) || subFendleCount < 0)
    throw new Error(`not a sub-fendle count: ${subFendleCount}`)
  return subFendleCount > 0 ? `+${subFendleCount}` : null
}
