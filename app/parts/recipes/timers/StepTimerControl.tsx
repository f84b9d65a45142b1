import { timerOfStep } from '@fendles/core/recipes/timers/shownTimers'
import type { StepTimer } from '@fendles/core/recipes/timers/stepTimerOf'
import { offeredTimerView, timerView } from '@fendles/core/recipes/timers/timerView'
import { TimerControl } from './TimerControl'
import { useCountdowns } from './useCountdowns'
import type { RecipeTimers } from './useRecipeTimers'

type Props = { timers: RecipeTimers; timer: StepTimer }

/** The timer of the current step in cooking mode. */
export function StepTimerButton(props: Props) {
  return <StepTimerControl {...props} variant="button" />
}

/** The timer next to a step on the recipe's page. */
export function StepTimerChip(props: Props) {
  return <StepTimerControl {...props} variant="chip" />
}

function StepTimerControl({ timers, timer, variant }: Props & { variant: 'button' | 'chip' }) {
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
