import { recipeTimerRemaining } from '../records/recipeTimers'
import type { ClockReading, RecipeTimer } from '../records/recordContents'

type FirstReading = { secondsLeft: number; milliseconds: number }

/**
 * Tells how many seconds a timer has left. After the first reading, only the monotonic clock counts, because people may
 * change the system time while they cook.
 */
export function createCountdowns() {
  const firstReadings = new Map<string, FirstReading>()
  return (timerId: string, timer: RecipeTimer, clock: ClockReading): number => {
    const { startedAt, deadlineAt, remainingSeconds, state } = timer
    if (state !== 'running') return remainingSeconds
    const { monotonicMilliseconds: milliseconds } = clock
    const countdown = [timerId, startedAt, deadlineAt, remainingSeconds].join(' ')
    const first = firstReadings.get(countdown) ?? {
      // If the system time was set back, the deadline seems further away than it is.
      secondsLeft: Math.min(remainingSeconds, recipeTimerRemaining(timer, clock).remainingSeconds),
      milliseconds,
    }
    firstReadings.set(countdown, first)
    return Math.max(0, first.secondsLeft - (milliseconds - first.milliseconds) / 1000)
  }
}
