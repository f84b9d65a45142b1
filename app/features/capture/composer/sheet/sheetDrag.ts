/** In points per second. Above this speed, only the direction decides whether the sheet becomes a page. */
const FLICK_SPEED = 700
/** A released sheet is treated as if it kept moving at its current speed for this long. */
const GLIDE_SECONDS = 0.15
/** If the finger hasn't moved for this long before it is lifted, the speed is 0. */
const FINGER_REST_MS = 80
/** The sheet can't be pulled down further than this below its normal position. */
const MAX_PULL = 160

/**
 * The top edge of the sheet while it is dragged. `raw` is where the edge would be if it followed
 * the finger exactly. Below `restTop`, its normal position, the edge moves less than the finger.
 */
export function sheetTopWhileDragging(restTop: number, raw: number): number {
  'worklet'
  if (raw <= restTop) return Math.max(0, raw)
  const pull = raw - restTop
  return restTop + (MAX_PULL * pull) / (MAX_PULL + pull)
}

export function releaseSpeed(velocity: number, msSinceMove: number): number {
  'worklet'
  return msSinceMove > FINGER_REST_MS ? 0 : velocity
}

/** Finds which of the positions in `rests` is closest to where a released sheet would stop gliding. */
export function nearestRest(position: number, speed: number, rests: number[]): number {
  'worklet'
  const target = position + speed * GLIDE_SECONDS
  let nearest = rests[0] ?? position
  for (const rest of rests) if (Math.abs(rest - target) < Math.abs(nearest - target)) nearest = rest
  return nearest
}

type Release = {
  /** Where the top edge would be if it had followed the finger exactly. */
  raw: number
  speed: number
  restTop: number
  keyboardDownTop: number
}

/** What a released sheet does. Pulling down can hide the keyboard, but never closes the sheet. */
export function sheetRelease({ raw, speed, restTop, keyboardDownTop }: Release) {
  'worklet'
  const isFlick = Math.abs(speed) > FLICK_SPEED
  const growsByGlide = nearestRest(raw, speed, [restTop, 0]) === 0 && restTop > 0
  if (isFlick ? speed < 0 : growsByGlide) return 'page'
  const isPulledDown = raw >= restTop && keyboardDownTop > restTop
  if (isPulledDown && nearestRest(raw, speed, [restTop, keyboardDownTop]) === keyboardDownTop) {
    return 'keyboardDown'
  }
  return 'sheet'
}
