import { timersElsewhere } from '@fendles/core/recipes/timers/shownTimers'
import { timerView } from '@fendles/core/recipes/timers/timerView'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { TimerControl } from './TimerControl'
import { secondsLeftOf } from './timerClock'
import type { RecipeTimers } from './useRecipeTimers'
import { useTimerClock } from './useTimerClock'

type Props = {
  timers: RecipeTimers
  currentStepId: string | null
  stepNumberOf(stepId: string): number | null
}

/** The timers of other steps, which go on while one cooks this one. */
export function TimerChips({ timers, currentStepId, stepNumberOf }: Props) {
  const clock = useTimerClock(timers.timers.some(({ content }) => content.state === 'running'))
  if (clock === null) return null
  const { sessionId } = timers
  const shown = timersElsewhere(timers.timers, {
    sessionId,
    currentStepId,
    secondsLeft: ({ id, content }) => secondsLeftOf(id, content, clock),
  })
  if (shown.length === 0) return null
  return (
    <View style={styles.row}>
      {shown.map((record) => {
        const { id, content } = record
        const step = content.stepId === null ? null : stepNumberOf(content.stepId)
        return (
          <TimerControl
            key={id}
            view={timerView(content, secondsLeftOf(id, content, clock))}
            look="chip"
            spokenPlace={step === null ? undefined : `Step ${step}`}
            onChange={(change) => timers.change(record, change)}
            testID={`timer-chip-${id}`}
          />
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2 } })
