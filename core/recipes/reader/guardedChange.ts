import type { ThingId } from '../../ids/recordId'
import { isSameValue } from '../../values/isSameValue'
import { RecipeChangedError, RecipeReviewNeededError } from '../records/recipeRuleError'
import type { RecipeVersion, SavedChange } from '../records/recordContents'
import {
  hasRefusedChanges,
  type LoadedRecipe,
  loadRecipeReader,
  type ReadyRecipe,
} from './loadRecipe'
import type { RecipeStore } from './recipeStore'

// Before a change is written, these functions compare the recipe with what the person saw. `writeGuardedRecords` then
// refuses the change if the recipe has changed since it was loaded.

/** Throws if refused changes are waiting for a review, because a change based on them would be refused too. */
export async function loadForChange(store: RecipeStore, recipeId: ThingId): Promise<LoadedRecipe> {
  const loaded = await loadRecipeReader(store, recipeId)
  if (!hasRefusedChanges(loaded.state)) return loaded
  throw new RecipeReviewNeededError('Review the recipe changes before continuing.')
}

/** The message may be shown to the person. */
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

export type SeenVersion = {
  base: RecipeVersion
  personalChanges: readonly SavedChange[]
}

export function expectSeen(
  loaded: LoadedRecipe,
  versionId: string,
  { base, personalChanges }: SeenVersion,
): asserts loaded is ReadyRecipe {
  const message = 'The recipe changed. Open it again before cooking.'
  expectShown(loaded, versionId, message)
  expectUnchanged(isSameValue(loaded.original, base), message)
  expectUnchanged(isSameValue(changesOf(loaded), personalChanges), message)
}

/** The person's changes to this version of the recipe. */
export function changesOf({ id, personalChanges }: ReadyRecipe): SavedChange[] {
  return personalChanges.filter(({ content }) => content.sourceRevisionId === id)
}
