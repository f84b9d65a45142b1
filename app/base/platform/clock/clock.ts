import { zonedDayRangeForInstant } from '@fendles/core/dates/zones'

/** The longest delay of `setTimeout`. Longer ones fire immediately. */
export const MAX_TIMER_DELAY_MS = 2 ** 31 - 1

const MAX_EARLY_MS = 1000

export function clockNow(): number {
  return Date.now()
}

function nextMidnight(instant: number, zone: string): number {
  return Date.parse(zonedDayRangeForInstant(instant, zone).end)
}

/** The first of the times after `now`, or midnight in `zone` if that is earlier. */
export function nextChangeAt(now: number, times: readonly number[], zone?: string): number | null {
  const changes = zone === undefined ? times : [...times, nextMidnight(now, zone)]
  const coming = changes.filter((time) => Number.isFinite(time) && time > now)
  return coming.length > 0 ? coming.reduce((a, b) => Math.min(a, b)) : null
}

/** Calls `onNow` at the given time, or earlier if `setTimeout` can't wait that long. */
export function callAt(time: number, onNow: (now: number) => void): () => void {
  const delay = time - clockNow()
  const isReachable = delay <= MAX_TIMER_DELAY_MS
  const timer = setTimeout(
    () => {
      const now = clockNow()
      // Timers can fire slightly early, but `time` still counts as reached.
      onNow(Math.abs(time - now) < MAX_EARLY_MS ? Math.max(now, time) : now)
    },
    isReachable ? Math.max(0, delay) : MAX_TIMER_DELAY_MS,
  )
  return () => clearTimeout(timer)
}
