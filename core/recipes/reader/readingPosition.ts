import type { ThingId } from '../../ids/recordId'
import type { RecipeStore } from './recipeStore'

/** How far down the recipe's page the person was, in points; null if they weren't there. */
export async function readingPosition(
  store: RecipeStore,
  recipeId: ThingId,
): Promise<number | null> {
  const stored = await store.getLocal(['reading-position', recipeId])
  return stored === null ? null : Number(stored)
}

export function setReadingPosition(
  store: RecipeStore,
  recipeId: ThingId,
  position: number,
): Promise<void> {
  return store.setLocal(['reading-position', recipeId], String(position))
}
