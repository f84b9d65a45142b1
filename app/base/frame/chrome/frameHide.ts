/** This close to the top the chrome always shows. */
const TOP_ZONE = 64
/** So that the last rows are read with the chrome around them, not behind it as it returns. */
const BOTTOM_ZONE = 48
/** Content that fits the screen but for this much has nothing to gain from hidden chrome. */
const OVERFLOW_MIN = 200
/** How far one scrolls down until the chrome begins to hide, and up until it is back. */
const DOWN_TRAVEL = 12
const UP_TRAVEL = 24
/** Scrolling this much further takes the chrome all the way, at about the finger's speed. */
const HIDE_SPAN = 64

/** How far a screen's chrome is hidden: 0 shown, 1 hidden, in between while it follows the finger. */
export type FrameHide = {
  progress: number
  /** Where the travel that hides or shows the chrome counts from. */
  anchor: number
}

export type ScrollState = { y: number; contentHeight: number; viewportHeight: number }

/** The chrome as it stands when nothing has hidden it. */
export function frameShown(_hide: FrameHide, { y }: ScrollState): FrameHide {
  'worklet'
  // From the top, travel counts from the zone's end on, however rarely the phone tells of it.
  return { progress: 0, anchor: Math.max(y, TOP_ZONE) }
}

// Code for the UI thread finds only what is written above it.
function mustShow({ y, contentHeight, viewportHeight }: ScrollState): boolean {
  'worklet'
  if (y <= TOP_ZONE || contentHeight - viewportHeight < OVERFLOW_MIN) return true
  return y + viewportHeight >= contentHeight - BOTTOM_ZONE
}

/** How the chrome stands once the content has been scrolled to `scroll`. */
export function frameHideStep(hide: FrameHide, scroll: ScrollState): FrameHide {
  'worklet'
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

/** Nothing stays half hidden: once the content rests, the chrome goes to the nearer end. */
export function frameHideRest(hide: FrameHide, scroll: ScrollState): FrameHide {
  'worklet'
  if (hide.progress < 0.5 || mustShow(scroll)) return frameShown(hide, scroll)
  return { progress: 1, anchor: scroll.y }
}
