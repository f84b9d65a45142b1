import { clockNow } from './clock'

/**
 * If the system clock gains more than this on `performance.now()`, that counts as sleep. Smaller differences are
 * normal, because clocks are adjusted all the time.
 */
const MIN_SLEEP_MS = 5000

/**
 * Milliseconds since this page or process started, including time asleep. `performance.now()` may
 * pause during sleep, so forward jumps of the system clock are added. If somebody only changed the
 * clock, timers ring too early, which is better than too late.
 */
export function createPageClock(): () => number {
  let slept = 0
  let last = { page: performance.now(), system: clockNow() }
  return () => {
    const next = { page: performance.now(), system: clockNow() }
    const ahead = next.system - last.system - (next.page - last.page)
    if (ahead > MIN_SLEEP_MS) slept += ahead
    last = next
    return next.page + slept
  }
}
