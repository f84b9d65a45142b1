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
