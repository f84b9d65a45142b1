/** A deck's card moves to its new depth with this spring. */
export const DECK_RISE_SPRING = { damping: 26, stiffness: 260, mass: 1, overshootClamping: true }

/** How a card looks at a depth: 0 is the front, 1, 2 and so on lie behind it. */
export function deckSlotAt(depth: number) {
  'worklet'
  const behind = Math.max(depth, 0)
  return {
    opacity: Math.max(0, Math.min(1, 3 - behind)),
    translateY: behind * 10,
    scale: 1 - Math.min(behind, 3) * 0.05,
  }
}
