/** The share of the page that a half-open rail covers. */
const HALF_OPEN_SHARE = 0.55
/** The closed rail never covers more than this share of the page, so that there is room to write. */
const MAX_REST_SHARE = 0.4
/** Leaves a strip of the note visible between the bar and the open rail. */
const GAP_UNDER_BAR = 8

type Room = {
  pageHeight: number
  /** The height of the bar above the note, which the rail never covers. */
  barHeight: number
  /** The height of the visible part of the rail while it is closed. */
  restingHeight: number
}

/** The heights of the closed, half-open and open rail. */
export function railStopHeights({ pageHeight, barHeight, restingHeight }: Room): number[] {
  const full = pageHeight - barHeight - GAP_UNDER_BAR
  const rest = Math.min(restingHeight, Math.round(pageHeight * MAX_REST_SHARE))
  const half = Math.round(pageHeight * HALF_OPEN_SHARE)
  // A very short page has no half-open stop.
  return half < full ? [rest, half, full] : [rest, full]
}

/** How much of the first card is visible if none of its rows ends between `MIN_PEEK` and `MAX_PEEK`. */
const DEFAULT_PEEK = 112
const MIN_PEEK = 44
const MAX_PEEK = 140

/** How much of its first card a closed rail can show: as many whole rows as there is room for. */
export function peekHeight(rowEnds: readonly number[]): number {
  const whole = Math.max(...rowEnds.filter((end) => end <= MAX_PEEK))
  return whole >= MIN_PEEK ? whole : DEFAULT_PEEK
}
