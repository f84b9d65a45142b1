import { grid } from '@fendles/design/grid'
import { size, space } from '@fendles/design/tokens'
import { MAX_FONT_SIZE_MULTIPLIER, scale } from '@fendles/design/type/typeScale'

const DISMISS_TRAVEL = -24
/** Points a second. */
const DISMISS_SPEED = -500
const RUBBER_BAND = { length: 24, give: 0.55 }

/** Where a message at the top sits: below the header of a tab's first screen. */
export function toastTop(topInset: number, fontScale: number): number {
  const title = scale.largeTitle.lineHeight * Math.min(fontScale, MAX_FONT_SIZE_MULTIPLIER)
  return Math.ceil(topInset + space.s2 + Math.max(size.control, title) + space.s2)
}

/** How far a message at the foot stays from the bottom edge. */
export function toastBottom(bottomInset: number): number {
  return Math.max(bottomInset, grid.margin)
}

/** A message follows the finger upwards and resists a pull downwards. */
export function toastDrag(travel: number): number {
  'worklet'
  if (travel <= 0) return travel
  const { length, give } = RUBBER_BAND
  return length * (1 - 1 / ((travel * give) / length + 1))
}

export function isSwipedAway({ travel, speed }: { travel: number; speed: number }): boolean {
  'worklet'
  return travel <= DISMISS_TRAVEL || speed <= DISMISS_SPEED
}
