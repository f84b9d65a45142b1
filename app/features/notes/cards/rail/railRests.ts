/** How much of the page the rail takes where it is half open. */
const HALF = 0.55
/** The rail never rests so high that there is no room to write. */
const MAX_REST_SHARE = 0.4
/** Leaves a strip of paper between the bar and the open rail. */
const GAP_UNDER_BAR = 8

type Room = {
  pageHeight: number
  /** Of the bar over the note, which the rail never covers. */
  barHeight: number
  /** What the rail shows of itself while one reads the note. */
  restingHeight: number
}

/** How high the rail stands at each of its rests, from the lowest on. */
export function railRests({ pageHeight, barHeight, restingHeight }: Room): number[] {
  const full = pageHeight - barHeight - GAP_UNDER_BAR
  const rest = Math.min(restingHeight, Math.round(pageHeight * MAX_REST_SHARE))
  const half = Math.round(pageHeight * HALF)
  // On a very low page the rail opens at once.
  return half < full ? [rest, half, full] : [rest, full]
}

/** Of a card's beginning, where its rows don't say how much of it can show without cutting one. */
const PEEK = 112
const MIN_PEEK = 44
const MAX_PEEK = 140

/** How much of its first card a resting rail shows: whole rows, as far as there is room for them. */
export function peekHeight(rowEnds: readonly number[]): number {
  const whole = Math.max(...rowEnds.filter((end) => end <= MAX_PEEK))
  return whole >= MIN_PEEK ? whole : PEEK
}
