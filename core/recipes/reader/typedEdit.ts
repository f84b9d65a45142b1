import type { ThingId } from '../../ids/recordId'
import type { RecipeStore } from './recipeStore'

// What stands in the form of a recipe while the person still edits it, in the form's own words. It lies
// here in case that the app ends before they save it.

export function typedEdit(store: RecipeStore, recipeId: ThingId): Promise<string | null> {
  return store.getLocal(['typed-edit', recipeId])
}

export function keepTypedEdit(
  store: RecipeStore,
  recipeId: ThingId,
  typed: string | null,
): Promise<void> {
  return store.setLocal(['typed-edit', recipeId], typed)
}
