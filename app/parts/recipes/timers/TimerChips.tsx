import { timersElsewhere } from '@fendles/core/recipes/timers/shownTimers'
import { timerView } from '@fendles/core/recipes/timers/timerView'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { RECIPE_LAYOUT } from '../recipeLayout'
import { TimerControl } from './TimerControl'
import { useCountdowns } from './useCountdowns'
import type { RecipeTimers } from './useRecipeTimers'

type Props = {
  timers: RecipeTimers
  currentStepId: string | null
  stepNumberOf(stepId: string): number | null
}

/** The timers of other steps. */
export function TimerChips({ timers, currentStepId, stepNumberOf }: Props) {
  const countdowns = useCountdowns(timers)
  const shown = countdowns && timersElsewhere(timers.timers, { currentStepId, ...countdowns })
  if (!shown || shown.length === 0) return null
  return (
    <View style={styles.row}>
      {shown.map((timer) => {
        const { id, content } = timer
        const step = content.stepId === null ? null : stepNumberOf(content.stepId)
        return (
          <TimerControl
            key={id}
            view={timerView(content, countdowns.secondsLeft(timer))}
            variant="chip"
            place={step === null ? undefined : `Step ${step}`}
            onChange={(change) => timers.change(timer, change)}
            testID={`timer-chip-${id}`}
          />
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    width: '100%',
    maxWidth: RECIPE_LAYOUT.cookWidth,
    alignSelf: 'center',
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.s2,
    paddingHorizontal: layout.gutter,
    paddingTop: space.s2,
  },
})
