const ALL_SHOWN_UP_TO = 4
const SHOWN_BESIDE_COUNTER = 3

/** Folds a long row of chips into its first ones and a counter, never a counter of one. */
export function collapseLane(chipCount: number) {
  if (!Number.isInteger(chipCount) || chipCount < 0)
    throw new Error(`not a chip count: ${chipCount}`)
  if (chipCount <= ALL_SHOWN_UP_TO)
    return { visibleCount: chipCount, collapsedCount: 0, overflowLabel: null }
  const collapsedCount = chipCount - SHOWN_BESIDE_COUNTER
  return {
    visibleCount: SHOWN_BESIDE_COUNTER,
    collapsedCount,
    overflowLabel: `+${collapsedCount}`,
  }
}

/** The counter of a chip whose fendle takes in this many sub-fendles. */
export function rollUpCounter(subFendleCount: number): string | null {
  if (!Number.isInteger(subFendleCount) || subFendleCount < 0)
    throw new Error(`not a sub-fendle count: ${subFendleCount}`)
  return subFendleCount > 0 ? `+${subFendleCount}` : null
}
