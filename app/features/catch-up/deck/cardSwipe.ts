/** How far a card must be moved to be accepted or skipped. */
export const MIN_SWIPE = 110

/** How far a card must be dragged before the hint about what a swipe does begins to appear. */
export const HINT_OFFSET = 30

/** For how many seconds a released card continues at the speed of the swipe. */
const MOMENTUM = 0.15

/**
 * Where a released card would come to rest. A card that was pushed back to the middle stays there, however fast it was
 * moving. Otherwise, somebody who changes their mind while accepting a card would skip it, and the reverse.
 */
export function restingOffset(dx: number, velocity: number): number {
  'worklet'
  const offset = dx + velocity * MOMENTUM
  return Math.abs(dx) > HINT_OFFSET && offset * dx > 0 ? offset : 0
}

/** The direction in which a card was swiped; null if it hasn't moved far enough. */
export function swipeOutcome(offset: number): 'right' | 'left' | null {
  'worklet'
  if (Math.abs(offset) <= MIN_SWIPE) return null
  return offset > 0 ? 'right' : 'left'
}
