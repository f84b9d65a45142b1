import { grid } from '@fendles/design/grid'

const DISMISS_TRAVEL = -24
/** Points per second. */
const DISMISS_SPEED = -500
const RUBBER_BAND = { length: 24, give: 0.55 }

export function toastBottom(bottomInset: number): number {
  return Math.max(bottomInset, grid.margin)
}

/** A message follows the finger upwards and resists being pulled down. */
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
