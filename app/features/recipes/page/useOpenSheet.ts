import { type RecipeSheet, requestedSheet } from '@fendles/app/parts/recipes/openRecipe'
import type { ThingId } from '@fendles/core/ids/recordId'
import { useIsFocused } from 'expo-router'
import { useState, useSyncExternalStore } from 'react'

/** The open sheet of a recipe's page. Other screens can request one with `openRecipe`. */
export function useOpenSheet(recipeId: ThingId) {
  const [chosen, setChosen] = useState<RecipeSheet | null>(null)
  const requested = useSyncExternalStore(requestedSheet.subscribe, requestedSheet.get)
  const isInFront = useIsFocused()
  const openSheet = (sheet: RecipeSheet | null) => {
    requestedSheet.set(null)
    setChosen(sheet)
  }
  return {
    sheet: isInFront && requested?.recipeId === recipeId ? requested.sheet : chosen,
    openSheet,
    closeSheet: () => openSheet(null),
  }
}
