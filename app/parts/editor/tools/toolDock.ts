import { space } from '@fendles/design/tokens'

type Layout = {
  windowHeight: number
  /** The top of the cards at the bottom of the note's screen. Below the window if there are none. */
  railTop: number
  /** The top of the cards when they aren't pulled up. */
  restingTop: number
  /** How far the cards are pulled up: 0 at rest, 1 at the next position where they stop. */
  raised: number
  /** How much of the window these three cover at the bottom, in points. */
  keyboard: number
  panel: number
  safeBottom: number
}

export const PILL_GAP = space.s2

/** Where the toolbar floats: above the keyboard, the format panel or the cards, whichever is highest. */
export function toolDock({ windowHeight, railTop, restingTop, raised, ...below }: Layout) {
  'worklet'
  // Cards that are pulled up cover the toolbar, which doesn't move with them.
  const cards = windowHeight - Math.max(railTop, restingTop)
  return {
    bottom: Math.max(cards, below.keyboard, below.panel, below.safeBottom) + PILL_GAP,
    opacity: 1 - Math.min(1, Math.max(0, raised)),
    /** Everything below this is hidden behind the cards. */
    visibleHeight: Math.min(windowHeight, Math.max(0, railTop)),
  }
}
