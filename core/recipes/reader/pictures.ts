import { z } from 'zod'
import type { ThingId } from '../../ids/recordId'
import { parsedJson } from '../../values/parsedJson'
import { type ArtMatches, artMatchesSchema } from '../../wire/recipes'
import { isMatchOf } from '../service/matchContext'
import { loadRecipeReader } from './loadRecipe'
import type { RecipeStore } from './recipeStore'

/** Pictures for the lines of a recipe, as the server found them. */
type RecipePictures = Pick<ReadyMatches, 'ingredients' | 'equipment'>

type ReadyMatches = Extract<ArtMatches, { status: 'ready' }>

const storedSchema = z.object({ response: artMatchesSchema })

/** Keeps pictures on this device, and says whether they are those of the recipe as it is now. */
export async function saveArtMatches(
  store: RecipeStore,
  recipeId: ThingId,
  response: ArtMatches,
): Promise<boolean> {
  if (response.status !== 'ready') return false
  if (!isMatchOf(await loadRecipeReader(store, { recipeId }), response.context)) return false
  await store.setLocal(picturesKey(recipeId), JSON.stringify({ response }))
  return true
}

/** Null once the recipe has changed, until the server has looked at it again. */
export async function artMatches(
  store: RecipeStore,
  recipeId: ThingId,
): Promise<RecipePictures | null> {
  const stored = parsedJson(await store.getLocal(picturesKey(recipeId)))
  const response = storedSchema.safeParse(stored).data?.response
  if (response?.status !== 'ready') return null
  return isMatchOf(await loadRecipeReader(store, { recipeId }), response.context) ? response : null
}

function picturesKey(recipeId: ThingId) {
  return ['response', recipeId, 'art:saved'] as const
}
