import { timerOfStep } from '@fendles/core/recipes/timers/shownTimers'
import type { StepTimer } from '@fendles/core/recipes/timers/stepTimerOf'
import { offeredTimerView, timerView } from '@fendles/core/recipes/timers/timerView'
import { TimerControl } from './TimerControl'
import { useCountdowns } from './useCountdowns'
import type { RecipeTimers } from './useRecipeTimers'

type Props = {
  timers: RecipeTimers
  timer: StepTimer
  /** `button` is for cooking mode, `chip` for the recipe's page. */
  variant: 'button' | 'chip'
}

/** The timer of a step, or a button that starts it. */
export function StepTimerControl({ timers, timer, variant }: Props) {
  const countdowns = useCountdowns(timers)
  const { stepId } = timer
  const record = countdowns && timerOfStep(timers.timers, { stepId, now: countdowns.now })
  const view = record
    ? timerView(record.content, countdowns.secondsLeft(record))
    : offeredTimerView(timer)
  return (
    <TimerControl
      view={view}
      variant={variant}
      onChange={(change) => (record ? timers.change(record, change) : timers.start(timer))}
      testID={`timer-${stepId}`}
    />
  )
}
