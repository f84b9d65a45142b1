type Tap = { at: number; x: number; y: number }

export const DOUBLE_TAP_MS = 400
const MAX_DOUBLE_TAP_DISTANCE = 24

let last: Tap | null = null
let hasChanged = false

/** Call this when there is now something else under the finger: a layer opened or closed, or a row was removed. */
export function layersChanged(): void {
  hasChanged = true
}

/**
 * Whether a tap is the second of a quick double tap whose first tap changed what is under the finger. It was meant for
 * the old content, such as a "Send" button, and must not press what is there now.
 */
export function isStrayTap(tap: Tap): boolean {
  const isStray = hasChanged && last !== null && isDoubleTap(last, tap)
  if (!isStray) hasChanged = false
  last = tap
  return isStray
}

/** Call this after other input, such as a key press, so that the next tap isn't ignored. */
export function forgetTap(): void {
  last = null
}

function isDoubleTap(first: Tap, second: Tap): boolean {
  const distance = Math.hypot(second.x - first.x, second.y - first.y)
  return second.at - first.at < DOUBLE_TAP_MS && distance < MAX_DOUBLE_TAP_DISTANCE
}
