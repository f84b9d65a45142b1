import type { ThingId } from '../../ids/recordId'
import type { RecipeStore } from './recipeStore'

/** How far the person had scrolled down the recipe's page, in points. Null if they hadn't opened it. */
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
