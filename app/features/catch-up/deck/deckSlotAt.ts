/** The front card and the edges of those behind it. */
export const VISIBLE_CARDS = 3

const STEP_DOWN = 9
const STEP_SMALLER = 0.045

/** How a card looks so far behind the front one, also on its way there. */
export function deckSlotAt(depth: number) {
  'worklet'
  return {
    opacity: Math.min(1, Math.max(0, VISIBLE_CARDS - depth)),
    translateY: depth * STEP_DOWN,
    scale: 1 - depth * STEP_SMALLER,
    /** Only the front card shows its words. */
    words: Math.min(1, Math.max(0, 1 - depth)),
  }
}

/** How long the finger's speed carries a card on, in seconds. */
const MOMENTUM = 0.15

/** Where a card that was let go would come to rest. */
export function projected(dx: number, velocity: number): number {
  'worklet'
  return dx + velocity * MOMENTUM
}
