import { RECIPE_LAYOUT } from '@fendles/app/parts/recipes/recipeLayout'
import { recipePaint } from '@fendles/app/parts/recipes/recipePaint'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { StepText } from '@fendles/app/parts/recipes/shown/StepText'
import { StepTimerControl } from '@fendles/app/parts/recipes/timers/StepTimerControl'
import { TimerChips } from '@fendles/app/parts/recipes/timers/TimerChips'
import { useRecipeTimers } from '@fendles/app/parts/recipes/timers/useRecipeTimers'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ClipView } from '../clips/ClipView'
import type { OpenedRecipe } from '../openedRecipe'
import type { RecipeStep } from './recipePageModel'

type Props = { opened: OpenedRecipe; steps: readonly RecipeStep[] }

export function StepsPanel({ opened: { thing, recipe }, steps }: Props) {
  const theme = useTheme()
  const [playing, setPlaying] = useState<string | null>(null)
  const timers = useRecipeTimers({ recipeId: thing.thingId, recipeName: thing.name })
  return (
    <>
      <View role="list" style={styles.steps}>
        {steps.map(({ key, parts, amounts, timer, video }, index) => (
          <View key={key} role="listitem" testID={`step-${index + 1}`} style={styles.step}>
            <AppText
              type="blockTitle"
              tabular
              color={recipePaint(theme).amount}
              style={styles.number}
            >
              {index + 1}
            </AppText>
            <View style={styles.text}>
              <StepText parts={parts} type={RECIPE_TYPE.stepText} testID="step-text" />
              {amounts !== '' && (
                <AppText type="footnote" color={theme.color.secondary}>
                  {amounts}
                </AppText>
              )}
              <View style={styles.tools}>
                {video && recipe.status === 'ready' && (
                  <ClipView
                    clip={{ recipeId: thing.thingId, revisionId: recipe.id, stepId: key, ...video }}
                    size={playing === key ? 'inline' : 'thumb'}
                    isPlaying={playing === key}
                    onPlay={() => setPlaying(key)}
                    onEnd={() => setPlaying(null)}
                  />
                )}
                {timer && <StepTimerControl timers={timers} timer={timer} variant="chip" />}
              </View>
            </View>
          </View>
        ))}
      </View>
      <TimerChips
        timers={timers}
        shownStepIds={steps.flatMap(({ timer }) => timer?.stepId ?? [])}
        stepNumberOf={(stepId) => steps.findIndex(({ key }) => key === stepId) + 1 || null}
      />
    </>
  )
}

const styles = StyleSheet.create({
  steps: { gap: space.s6 },
  step: { flexDirection: 'row', gap: space.s2 },
  number: { minWidth: RECIPE_LAYOUT.stepNumber },
  text: { flex: 1, gap: space.s2 },
  tools: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.s3 },
})
