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
 * What a timer becomes. It rings on the device that last set it going: that one surely knows of it,
 * while another may be closed and would ring at a time that no longer holds, or never.
 */
export function timerAfter(
  timer: RecipeTimer,
  change: TimerChange,
  clock: ClockReading,
): RecipeTimer {
  const here = editRecipeTimer(timer, { alertDeviceId: clock.deviceId })
  switch (change) {
    case 'start':
    case 'resume':
      return startRecipeTimer(here, clock)
    case 'restart':
      return restartRecipeTimer(here, clock)
    case 'pause':
      return pauseRecipeTimer(timer, clock)
    case 'add_minute':
      if (timer.state === 'paused' || timer.state === 'ready') return extendRecipeTimer(timer, 60)
      return startRecipeTimer(extendRecipeTimer(stopped(here, clock), 60), clock)
    case 'done':
      return finishRecipeTimer(timer)
    case 'cancel':
      return cancelRecipeTimer(timer)
  }
}

function stopped(timer: RecipeTimer, clock: ClockReading): RecipeTimer {
  return timer.state === 'running' ? pauseRecipeTimer(timer, clock) : timer
}
