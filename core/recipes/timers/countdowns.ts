import { recipeTimerRemaining } from '../records/recipeTimers'
import type { ClockReading, RecipeTimer } from '../records/recordContents'

type FirstSight = { secondsLeft: number; milliseconds: number }

/**
 * Tells how many seconds a timer has left. Where only the clock on the wall could say so, as after a
 * restart, that one is asked once: people may set it while they cook.
 */
export function createCountdowns() {
  const seen = new Map<string, FirstSight>()
  return (timerId: string, timer: RecipeTimer, clock: ClockReading): number => {
    const { startedAt, deadlineAt, remainingSeconds, state } = timer
    if (state !== 'running') return remainingSeconds
    const { monotonicMilliseconds: milliseconds } = clock
    const countdown = [timerId, startedAt, deadlineAt, remainingSeconds].join(' ')
    const first = seen.get(countdown) ?? {
      // Never more than there was, even if the clock went back before.
      secondsLeft: Math.min(remainingSeconds, recipeTimerRemaining(timer, clock).remainingSeconds),
      milliseconds,
    }
    seen.set(countdown, first)
    return Math.max(0, first.secondsLeft - (milliseconds - first.milliseconds) / 1000)
  }
}
