import { clockNow } from './clock'

/** Clocks are set right by less than this all the time. */
const SLEPT_MS = 5000

/**
 * The milliseconds since this page or process began. Its own clock may stand still while the device
 * sleeps, and the one on the wall can be set: where that went ahead, it counts as sleep, so that a
 * timer rather rings too early than too late.
 */
export function createPageClock(): () => number {
  let slept = 0
  let last = { own: performance.now(), wall: clockNow() }
  return () => {
    const next = { own: performance.now(), wall: clockNow() }
    const ahead = next.wall - last.wall - (next.own - last.own)
    if (ahead > SLEPT_MS) slept += ahead
    last = next
    return next.own + slept
  }
}
