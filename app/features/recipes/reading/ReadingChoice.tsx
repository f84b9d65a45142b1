import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { NoteReading } from '@fendles/client/recipes/noteReadings'
import type { ThingId } from '@fendles/core/ids/recordId'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { showAlert } from '@fendles/design/menus/showAlert'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { FoundRecipeRow } from './FoundRecipeRow'
import type { FoundRecipe } from './foundRecipes'
import { restoreFoundRecipe, restoreWording, saveChosenRecipes } from './readingActions'
import { useReadingReview } from './useReadingReview'

type Props = {
  recipeId: ThingId
  job: NonNullable<NoteReading['job']>
  isBusy: boolean
  run(work: Promise<unknown>): Promise<void>
  children: ReactNode
}

/** Lists the recipes found in a source, so that the person can choose which ones to save. */
export function ReadingChoice({ recipeId, job, isBusy, run, children }: Props) {
  const client = useClient()
  const { danger } = useTheme().color
  const review = useReadingReview(recipeId, job)
  const { recipes, selection, whyNot, choose, compareAgain } = review
  const ofJob = { recipeId, jobId: job.id }

  function pickSaved({ id, candidate }: FoundRecipe): void {
    const offered = candidate?.savedRecipes ?? []
    const menu = {
      title: 'Use this saved recipe?',
      message:
        'The new source will be added as another version. Your existing recipe, changes and cooking history will stay saved.',
      options: [...offered.map(({ title }) => title), 'Keep separate'],
      cancelButtonIndex: offered.length,
    }
    showChoiceMenu(menu, (index) => {
      const picked = index === undefined ? undefined : offered[index]
      if (!picked) return
      const isTaken = recipes.some((other) => other.savedRecipe?.recipeId === picked.recipeId)
      if (isTaken) showMessage({ kind: 'failure', text: TAKEN })
      else choose(id, picked.recipeId)
    })
  }

  function askToRestore(recipe: FoundRecipe): void {
    const { title, message } = restoreWording(recipe.candidate?.unavailableReason)
    const restore = async () => {
      const isRestored = await restoreFoundRecipe(client, ofJob, recipe)
      // An automatic review is about one recipe, and ends when that is restored.
      if (isRestored && !job.content.automaticReview) choose(recipe.id, null)
      compareAgain()
    }
    showAlert({
      title,
      message,
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Restore', onPress: () => void run(restore()) },
      ],
    })
  }

  return (
    <View>
      {recipes.map((recipe) => (
        <FoundRecipeRow
          key={recipe.id}
          recipe={recipe}
          isBusy={isBusy}
          onToggle={() => choose(recipe.id, recipe.isChosen ? undefined : null)}
          onPickSaved={() => pickSaved(recipe)}
          onKeepSeparate={() => choose(recipe.id, null)}
          onRestore={() => askToRestore(recipe)}
        />
      ))}
      {whyNot && (
        <AppText type="footnote" color={danger} aria-live="polite">
          {whyNot}
        </AppText>
      )}
      <View style={styles.actions}>
        {recipes.some(({ isChosen }) => isChosen) && (
          <ActionPill
            accent
            label="Save recipes"
            disabled={!selection}
            busy={isBusy}
            onPress={() => selection && void run(saveChosenRecipes(client, ofJob, selection))}
            testID="reading-save"
          />
        )}
        {review.canCompareAgain && (
          <ActionPill label={RECIPE_WORDING.tryAgain} onPress={compareAgain} />
        )}
        {children}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2, marginTop: space.s2 },
})

const TAKEN = 'Choose a different saved recipe for each source recipe'
