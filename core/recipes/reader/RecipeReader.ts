import { answerCarryChange, goBackToEarlierReading, markCarryOverSeen } from './carriedChanges'
import { beginCookAnew, startCook, updateCook, viewCook } from './cooks'
import { changeOccurrence, recordCook, updateOccurrence } from './cooksMade'
import { cancelDraft, commitDraft, draft, readFormChanges, saveFormChanges } from './drafts'
import {
  saveIngredientFood,
  saveIngredientWeight,
  setIngredientVolumeConvention,
  setIssueAcknowledged,
} from './facts'
import { loadRecipeReader } from './loadRecipe'
import { automaticNutritionState, estimateNutrition } from './nutritionEstimate'
import { adoptOlder, prepareOlder } from './olderRecipes'
import { readingPosition, setReadingPosition } from './readingPosition'
import type { RecipeStore } from './recipeStore'
import { cancelSourceJob, refreshSourceJob, sourceReading, startSourceJob } from './sourceReadings'
import { compareVersions, selectVersion, updateSelection } from './versions'

export type RecipeReader = ReturnType<typeof createRecipeReader>

/** Everything that can be done with the recipes in a store. */
export function createRecipeReader(store: RecipeStore) {
  const { finishCook, endCook, undoFinish } = store
  return {
    ...bound(store, {
      view: loadRecipeReader,
      draft,
      commitDraft,
      cancelDraft,
      readFormChanges,
      saveFormChanges,
      compareVersions,
      selectVersion,
      updateSelection,
      markCarryOverSeen,
      answerCarryChange,
      goBackToEarlierReading,
      startCook,
      beginCookAnew,
      updateCook,
      viewCook,
      recordCook,
      changeOccurrence,
      updateOccurrence,
      saveIngredientFood,
      saveIngredientWeight,
      setIngredientVolumeConvention,
      setIssueAcknowledged,
      automaticNutritionState,
      estimateNutrition,
      sourceReading,
      startSourceJob,
      refreshSourceJob,
      cancelSourceJob,
      prepareOlder,
      adoptOlder,
      readingPosition,
      setReadingPosition,
    }),
    finishCook,
    endCook,
    undoFinish,
  }
}

type OfStore = (store: RecipeStore, ...args: never[]) => unknown

type Bound<Functions> = {
  [Name in keyof Functions]: Functions[Name] extends (
    store: RecipeStore,
    ...args: infer Args
  ) => infer Result
    ? (...args: Args) => Result
    : never
}

function bound<Functions extends Record<string, OfStore>>(
  store: RecipeStore,
  functions: Functions,
): Bound<Functions> {
  const entries = Object.entries(functions).map(([name, run]) => [name, run.bind(null, store)])
  return Object.fromEntries(entries)
}
