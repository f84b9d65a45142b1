import {
  cancelRecipeTimer,
  editRecipeTimer,
  extendRecipeTimer,
  finishRecipeTimer,
  pauseRecipeTimer,
  restartRecipeTimer,
  startRecipeTimer,
} from '../records/recipeTimers'
import type { ClockReading, RecipeTimer } from '../records/recordContents'

export type TimerChange =
  'start' | 'pause' | 'resume' | 'restart' | 'add_minute' | 'done' | 'cancel'

/**
 * If a change gives the timer a new end time, the timer will ring on this device. Another device
 * may be closed and miss the change, so it would ring at the old time or not at all.
 */
export function applyTimerChange(
  timer: RecipeTimer,
  change: TimerChange,
  clock: ClockReading,
): RecipeTimer {
  const onThisDevice = editRecipeTimer(timer, { alertDeviceId: clock.deviceId })
  switch (change) {
    case 'start':
    case 'resume':
      return startRecipeTimer(onThisDevice, clock)
    case 'restart':
      return restartRecipeTimer(onThisDevice, clock)
    case 'pause':
      return pauseRecipeTimer(timer, clock)
    case 'add_minute':
      if (timer.state === 'paused' || timer.state === 'ready') return extendRecipeTimer(timer, 60)
      return startRecipeTimer(extendRecipeTimer(stopped(onThisDevice, clock), 60), clock)
    case 'done':
      return finishRecipeTimer(timer)
    case 'cancel':
      return cancelRecipeTimer(timer)
  }
}

function stopped(timer: RecipeTimer, clock: ClockReading): RecipeTimer {
  return timer.state === 'running' ? pauseRecipeTimer(timer, clock) : timer
}
