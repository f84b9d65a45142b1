import type { ThingId } from '../../ids/recordId'
import { type CookAction, sessionAfter } from '../records/cookingSession'
import { RecipeRuleError } from '../records/recipeRuleError'
import type { CookingSession } from '../records/recordContents'
import { pageSelection } from '../shown/pageServings'
import { type CookedRecipe, cookedRecipe, newSession } from './cookedRecipe'
import { hasRefusedChanges, loadRecipeReader, type ReadyRecipe } from './loadRecipe'
import type { RecipeStore } from './recipeStore'
import { selectionWrite } from './selections'

/**
 * Also saves the shown servings if the recipe has none yet. The cooking session is written separately, so that it isn't
 * lost if the server refuses the selection.
 */
export async function startCook(
  store: RecipeStore,
  recipeId: ThingId,
  sessionId: string,
): Promise<void> {
  const recipe = await loadReady(store, recipeId)
  if (!recipe.selectionRow && !hasRefusedChanges(recipe.state)) {
    await store.writeRecord(recipeId, selectionWrite(null, pageSelection(recipe)))
  }
  const content = newSession(recipe)
  await store.writeRecord(recipeId, { id: sessionId, expectedRevision: 0, content })
}

/** Goes back to the first step, without ticks and changes made for this session. Returns its new revision. */
export async function beginCookAnew(
  store: RecipeStore,
  recipeId: ThingId,
  sessionId: string,
): Promise<number> {
  const cook = await loadUnfinished(store, recipeId, sessionId)
  const session = newSession(await loadReady(store, recipeId))
  return writeSession(store, cook, { ...cook.session, ...session })
}

/** Returns the new revision of the cooking session. */
export async function updateCook(
  store: RecipeStore,
  recipeId: ThingId,
  { sessionId, ...action }: CookAction & { sessionId: string },
): Promise<number> {
  const cook = await loadUnfinished(store, recipeId, sessionId)
  return writeSession(store, cook, sessionAfter(cook.session, action))
}

export async function viewCook(
  store: RecipeStore,
  recipeId: ThingId,
  sessionId: string,
): Promise<CookedRecipe> {
  const cook = cookedRecipe(await store.read(recipeId, sessionId), sessionId)
  if (cook) return cook
  throw new RecipeRuleError('This cook is unavailable or needs review.')
}

async function loadUnfinished(
  store: RecipeStore,
  recipeId: ThingId,
  sessionId: string,
): Promise<CookedRecipe> {
  const cook = await viewCook(store, recipeId, sessionId)
  if (cook.session.finishedAt === null) return cook
  throw new RecipeRuleError('This cook is already finished.')
}

async function loadReady(store: RecipeStore, recipeId: ThingId): Promise<ReadyRecipe> {
  const recipe = await loadRecipeReader(store, recipeId)
  if (recipe.status === 'ready') return recipe
  throw new RecipeRuleError('The saved recipe version is unavailable.')
}

async function writeSession(
  store: RecipeStore,
  { sessionRow }: CookedRecipe,
  content: CookingSession,
): Promise<number> {
  const { id, recipeId, revision: expectedRevision } = sessionRow
  await store.writeRecord(recipeId, { id, expectedRevision, content })
  return expectedRevision + 1
}
