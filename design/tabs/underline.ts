import type { Frame } from './useFrames'

export const UNDERLINE_THICKNESS = 2

/** `position` is the pager's position: 0.5 is half-way between the first two tabs. */
export function highlightedTabIndex(position: number, count: number): number {
  'worklet'
  return Math.min(Math.max(Math.floor(position + 0.5), 0), count - 1)
}

export function underlineGeometry(frames: readonly Frame[], position: number) {
  'worklet'
  const last = frames.length - 1
  const between = Math.min(Math.max(position, 0), last)
  const from = frames[Math.floor(between)]
  const to = frames[Math.ceil(between)]
  if (!from || !to) return { left: 0, top: 0, width: 0, opacity: 0 }

  const along = between - Math.floor(between)
  const [fromBottom, toBottom] = [from.top + from.height, to.top + to.height]
  if (Math.abs(fromBottom - toBottom) < 1)
    return {
      left: from.left + (to.left - from.left) * along,
      top: fromBottom - 1,
      width: from.width + (to.width - from.width) * along,
      opacity: 1,
    }

  // The two tabs are on different lines. The underline fades out under one tab, then fades in under the other.
  const nearer = along < 0.5 ? from : to
  const distance = Math.min(along, 1 - along)
  return {
    left: nearer.left,
    top: (along < 0.5 ? fromBottom : toBottom) - 1,
    width: nearer.width,
    opacity: 1 - 2 * distance,
  }
}
