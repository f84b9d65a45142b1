/** Points a second, beyond which the direction alone decides. */
const FLICK_SPEED = 700
/** How far ahead of the finger a sheet that is let go would glide, in seconds. */
const GLIDE = 0.15
/** A finger that has rested for longer has no speed left. */
const REST_MS = 80
/** The sheet comes down no further than this below its rest, however far one pulls. */
const MAX_PULL = 160

/** The sheet's top while a finger has taken it to `raw`: past its rest it follows ever less. */
export function sheetTopWhileDragging(restTop: number, raw: number): number {
  'worklet'
  if (raw <= restTop) return Math.max(0, raw)
  const pull = raw - restTop
  return restTop + (MAX_PULL * pull) / (MAX_PULL + pull)
}

export function releaseSpeed(velocity: number, msSinceMove: number): number {
  'worklet'
  return msSinceMove > REST_MS ? 0 : velocity
}

/** The place among `rests` that something at `position`, moving at `speed`, comes to first. */
export function nearestRest(position: number, speed: number, rests: number[]): number {
  'worklet'
  const aim = position + speed * GLIDE
  let nearest = rests[0] ?? position
  for (const rest of rests) if (Math.abs(rest - aim) < Math.abs(nearest - aim)) nearest = rest
  return nearest
}

type Release = {
  /** Where the finger has taken the sheet. */
  raw: number
  speed: number
  restTop: number
  keyboardDownTop: number
}

/** Where a sheet goes that is let go. Pulled down, it puts the keyboard away and never closes. */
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
