import { timerOfStep } from '@fendles/core/recipes/timers/shownTimers'
import type { StepTimer } from '@fendles/core/recipes/timers/stepTimerOf'
import { offeredTimerView, timerView } from '@fendles/core/recipes/timers/timerView'
import { TimerControl } from './TimerControl'
import { secondsLeftOf } from './timerClock'
import type { RecipeTimers } from './useRecipeTimers'
import { useTimerClock } from './useTimerClock'

type Props = { timers: RecipeTimers; timer: StepTimer }

/** The timer of the step that is being cooked. */
export function StepTimerButton(props: Props) {
  return <StepTimerControl {...props} look="button" />
}

/** The same beside a step of the recipe's page. */
export function StepTimerChip(props: Props) {
  return <StepTimerControl {...props} look="chip" />
}

function StepTimerControl({ timers, timer, look }: Props & { look: 'button' | 'chip' }) {
  const { stepId } = timer
  const record = timerOfStep(timers.timers, { stepId, sessionId: timers.sessionId })
  const clock = useTimerClock(record?.content.state === 'running')
  const testID = `timer-${stepId}`
  if (record === null || clock === null) {
    const start = () => timers.start(timer)
    const view = offeredTimerView(timer)
    return <TimerControl view={view} look={look} onChange={start} testID={testID} />
  }
  const { id, content } = record
  return (
    <TimerControl
      view={timerView(content, secondsLeftOf(id, content, clock))}
      look={look}
      onChange={(change) => timers.change(record, change)}
      testID={testID}
    />
  )
}
