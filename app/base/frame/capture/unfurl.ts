const RISE = 24
const SHRINK = 0.15
/** The delay between two options, as a fraction of the whole animation. */
const STAGGER = 0.12

export const UNFURL_MS = { open: 300, close: 180 }

type Door = { index: number; count: number; reduced: boolean }

/** The options above the capture button appear one after the other, the lowest first. */
export function unfurledDoor(progress: number, { index, count, reduced }: Door) {
  'worklet'
  if (reduced) return { opacity: progress, translateY: 0, scale: 1 }
  const doorProgress = (progress - index * STAGGER) / (1 - (count - 1) * STAGGER)
  const opacity = Math.max(0, Math.min(1, doorProgress))
  return { opacity, translateY: RISE * (1 - opacity), scale: 1 - SHRINK * (1 - opacity) }
}
