import { space } from '@fendles/design/tokens'

type Around = {
  windowHeight: number
  /** Where the cards begin; beyond the window without any. */
  railTop: number
  /** The same while one reads. */
  restingTop: number
  /** How far the cards are pulled up: 1 is half open. */
  raised: number
  keyboard: number
  panel: number
  safeBottom: number
}

/** Of paper around the pill. */
export const PILL_GAP = space.s2

/** Where the tool pill floats: over the keyboard, its panel or the cards, whichever is highest. */
export function toolDock({ windowHeight, railTop, restingTop, raised, ...below }: Around) {
  'worklet'
  // Cards that are pulled up cover the pill, which stays where it is.
  const cards = windowHeight - Math.max(railTop, restingTop)
  return {
    bottom: Math.max(cards, below.keyboard, below.panel, below.safeBottom) + PILL_GAP,
    opacity: 1 - Math.min(1, Math.max(0, raised)),
    /** What lies below is hidden behind the cards. */
    visibleHeight: Math.min(windowHeight, Math.max(0, railTop)),
  }
}
