/** This close to the top, the header is always visible. */
const TOP_ZONE = 64
/**
 * This close to the end, the header and tab bar are always visible. Otherwise the last rows would be behind the tab bar
 * when it returns.
 */
const BOTTOM_ZONE = 48
/** If the content is only this much longer than the screen, the header doesn't hide. */
const MIN_OVERFLOW = 200
/** In lower windows, the bars would cover most of the content. */
export const LOW_WINDOW = 480
/** How far to scroll down before the header begins to hide, and up before it returns. */
const DOWN_TRAVEL = 12
const UP_TRAVEL = 24
/** After scrolling down this much further, the header is completely hidden. */
const HIDE_SPAN = 64

/** How far a header is hidden: 0 is visible, 1 is hidden, and in between it follows the finger. */
export type FrameHide = {
  progress: number
  /** The scroll position from which `DOWN_TRAVEL` and `UP_TRAVEL` are measured. */
  anchor: number
}

export type ScrollState = { y: number; contentHeight: number; viewportHeight: number }

/** Shows the header. Takes the same arguments as the other steps, so that `changeHide` can call any of them. */
export function frameShown(_hide: FrameHide, { y }: ScrollState): FrameHide {
  'worklet'
  // If a scroll begins within `TOP_ZONE`, its distance is only measured from the end of that zone.
  return { progress: 0, anchor: Math.max(y, TOP_ZONE) }
}

// Worklets can only use functions declared above them.
function mustShow({ y, contentHeight, viewportHeight }: ScrollState): boolean {
  'worklet'
  if (y <= TOP_ZONE || contentHeight - viewportHeight < MIN_OVERFLOW) return true
  return y + viewportHeight >= contentHeight - BOTTOM_ZONE
}

export function isLow({ viewportHeight }: ScrollState): boolean {
  'worklet'
  // 0 until the content scrolls for the first time.
  return viewportHeight > 0 && viewportHeight < LOW_WINDOW
}

/** In a low window, the header scrolls away like the content, and only returns at its top. */
function scrolledAway({ y }: ScrollState): FrameHide {
  'worklet'
  return { progress: Math.min(1, Math.max(0, y) / HIDE_SPAN), anchor: y }
}

export function frameHideStep(hide: FrameHide, scroll: ScrollState): FrameHide {
  'worklet'
  if (isLow(scroll)) return scrolledAway(scroll)
  const { y } = scroll
  if (mustShow(scroll)) return frameShown(hide, scroll)
  if (hide.progress >= 1) {
    if (y > hide.anchor) return { progress: 1, anchor: y }
    return hide.anchor - y >= UP_TRAVEL ? frameShown(hide, scroll) : hide
  }
  const anchor = Math.min(y, hide.anchor)
  const travel = Math.max(0, y - anchor - DOWN_TRAVEL)
  return travel < HIDE_SPAN ? { progress: travel / HIDE_SPAN, anchor } : { progress: 1, anchor: y }
}

/** When scrolling stops, the header is completely shown or hidden, whichever is nearer. */
export function frameHideRest(hide: FrameHide, scroll: ScrollState): FrameHide {
  'worklet'
  if (isLow(scroll)) return scrolledAway(scroll)
  if (hide.progress < 0.5 || mustShow(scroll)) return frameShown(hide, scroll)
  // Keeps the lowest position, so that several short scrolls up bring the header back like a long one.
  return { progress: 1, anchor: Math.max(scroll.y, hide.anchor) }
}
