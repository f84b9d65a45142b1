import type { ThingId } from '../../ids/recordId'
import type { RecipeStore } from './recipeStore'

// The unsaved text in a recipe's edit form, in the form's own format. Stored in case the app is closed before the
// person saves it.

export function readFormChanges(store: RecipeStore, recipeId: ThingId): Promise<string | null> {
  return store.getLocal(['typed-edit', recipeId])
}

export function saveFormChanges(
  store: RecipeStore,
  recipeId: ThingId,
  typed: string | null,
): Promise<void> {
  return store.setLocal(['typed-edit', recipeId], typed)
}
