const RISE = 24
const SHRINK = 0.15
/** How much later, in shares of the whole motion, each door sets out than the one below it. */
const STAGGER = 0.12

export const UNFURL_MS = { open: 300, close: 180 }

type Door = { index: number; count: number; reduced: boolean }

/** How a door looks while the doors unfurl from the lowest on. With reduced motion it only fades. */
export function unfurledDoor(progress: number, { index, count, reduced }: Door) {
  'worklet'
  if (reduced) return { opacity: progress, translateY: 0, scale: 1 }
  const own = (progress - index * STAGGER) / (1 - (count - 1) * STAGGER)
  const opacity = Math.max(0, Math.min(1, own))
  return { opacity, translateY: RISE * (1 - opacity), scale: 1 - SHRINK * (1 - opacity) }
}
