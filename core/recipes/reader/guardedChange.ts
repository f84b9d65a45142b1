import type { ThingId } from '../../ids/recordId'
import { RecipeChangedError, RecipeReviewNeededError } from '../records/recipeRuleError'
import { recipeValuesEqual } from '../records/recipeValuesEqual'
import type { RecipeVersion, SavedChange } from '../records/recordContents'
import {
  hasRefusedChanges,
  type LoadedRecipe,
  loadRecipeReader,
  type ReadyRecipe,
} from './loadRecipe'
import type { RecipeRecordState, RecipeStore } from './recipeStore'

// A change is made over what the person saw. Each one reads the recipe again, checks that, and is
// written only while the recipe still is as it was read.

/** The recipe as it is shown, for a change of it. */
export async function loadToChange(
  store: RecipeStore,
  recipeId: ThingId,
  sessionId?: string,
): Promise<LoadedRecipe> {
  const loaded = await loadRecipeReader(store, { recipeId, sessionId })
  expectNothingToReview(loaded.state)
  return loaded
}

/** Whatever is planned over a refused change would be refused as well. */
export function expectNothingToReview(state: RecipeRecordState): void {
  if (!hasRefusedChanges(state)) return
  throw new RecipeReviewNeededError('Review the recipe changes before continuing.')
}

/** The message is for the person. */
export function expectUnchanged(isUnchanged: boolean, message: string): asserts isUnchanged {
  if (!isUnchanged) throw new RecipeChangedError(message)
}

export function expectShown(
  loaded: LoadedRecipe,
  versionId: string,
  message: string,
): asserts loaded is ReadyRecipe {
  expectUnchanged(loaded.status === 'ready' && loaded.id === versionId, message)
}

/** A version as a screen shows it. */
export type SeenVersion = {
  base: RecipeVersion
  /** Those of this version, and all of them. */
  personalChanges: readonly SavedChange[]
}

/** What is cooked must be the recipe that the person saw. */
export function expectSeen(
  loaded: LoadedRecipe,
  versionId: string,
  { base, personalChanges }: SeenVersion,
): asserts loaded is ReadyRecipe {
  const message = 'The recipe changed. Open it again before cooking.'
  expectShown(loaded, versionId, message)
  expectUnchanged(recipeValuesEqual(loaded.original, base), message)
  expectUnchanged(recipeValuesEqual(changesOf(loaded), personalChanges), message)
}

/** What is changed in the version shown: as the cook has it, or else as it is now. */
export function changesOf({ id, session, personalChanges }: ReadyRecipe): SavedChange[] {
  const changes = session?.personalChanges ?? personalChanges
  return changes.filter(({ content }) => content.sourceRevisionId === id)
}
