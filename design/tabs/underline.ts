/** Where one tab stands in its row. */
export type TabFrame = { left: number; top: number; width: number; height: number }

export const UNDERLINE_THICKNESS = 2

/** The tab whose word is strong at a pager's position. Runs on the UI thread. */
export function underlineInkIndex(position: number, count: number): number {
  'worklet'
  return Math.min(Math.max(Math.floor(position + 0.5), 0), count - 1)
}

/** Where the underline is at a pager's position, for flattened `frames`. Runs on the UI thread. */
export function underlineGeometry(frames: readonly number[], position: number) {
  'worklet'
  const frameAt = (index: number) => {
    const [left = 0, top = 0, width = 0, height = 0] = frames.slice(index * 4, index * 4 + 4)
    return { left, width, bottom: top + height }
  }
  const last = Math.floor(frames.length / 4) - 1
  if (last < 0) return { left: 0, top: 0, width: 0, opacity: 0 }

  const place = Math.min(Math.max(position, 0), last)
  const fromIndex = Math.floor(place)
  const along = place - fromIndex
  const from = frameAt(fromIndex)
  const to = frameAt(Math.min(fromIndex + 1, last))
  if (Math.abs(from.bottom - to.bottom) < 1)
    return {
      left: from.left + (to.left - from.left) * along,
      top: from.bottom - 1,
      width: from.width + (to.width - from.width) * along,
      opacity: 1,
    }

  // The row has wrapped: the underline fades from one line to the other instead of crossing.
  const nearer = along < 0.5 ? from : to
  const distance = Math.min(along, 1 - along)
  return {
    left: nearer.left,
    top: nearer.bottom - 1,
    width: nearer.width,
    opacity: 1 - 2 * distance,
  }
}

/** All frames as one list of plain numbers, which is cheap to share with the UI thread. */
export function flattenFrames(frames: readonly TabFrame[]): number[] {
  return frames.flatMap(({ left, top, width, height }) => [left, top, width, height])
}
