type Tap = { at: number; x: number; y: number }

export const DOUBLE_TAP_MS = 400
const DOUBLE_TAP_REACH = 24

let last: Tap | null = null
let hasChanged = false

/** A layer has come or gone, so there is something else under the finger now. */
export function layersChanged(): void {
  hasChanged = true
}

/**
 * Whether a tap is the second of two quick ones that were both meant for what the first one took
 * away, such as "Send". It would press whatever has come to light there.
 */
export function isStrayTap(tap: Tap): boolean {
  const isStray = hasChanged && last !== null && isDoubleTap(last, tap)
  if (!isStray) hasChanged = false
  last = tap
  return isStray
}

/** Whoever has done something else meanwhile means the next tap. */
export function forgetTap(): void {
  last = null
}

function isDoubleTap(first: Tap, second: Tap): boolean {
  const distance = Math.hypot(second.x - first.x, second.y - first.y)
  return second.at - first.at < DOUBLE_TAP_MS && distance < DOUBLE_TAP_REACH
}
