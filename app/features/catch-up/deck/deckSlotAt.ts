/** The front card and the edges of those behind it. */
export const VISIBLE_CARDS = 3

const STEP_DOWN = 9
const STEP_SMALLER = 0.045

/** `depth` is 0 for the front card. Depths between whole numbers are used in animations. */
export function deckSlotAt(depth: number) {
  'worklet'
  return {
    opacity: Math.min(1, Math.max(0, VISIBLE_CARDS - depth)),
    translateY: depth * STEP_DOWN,
    scale: 1 - depth * STEP_SMALLER,
    /** Only the front card shows its content. */
    contentOpacity: Math.min(1, Math.max(0, 1 - depth)),
  }
}

/** For how many seconds a released card continues at the speed of the swipe. */
const MOMENTUM = 0.15

/** How far a card must be dragged before the hint about what a swipe does begins to appear. */
export const HINT_OFFSET = 30

/**
 * Where a released card would come to rest. A card that was pushed back to the middle stays there, however fast it was
 * moving. Otherwise, somebody who changes their mind while accepting a card would skip it, and the reverse.
 */
export function restingOffset(dx: number, velocity: number): number {
  'worklet'
  const offset = dx + velocity * MOMENTUM
  return Math.abs(dx) > HINT_OFFSET && offset * dx > 0 ? offset : 0
}
