import type { ThingId } from '@fendles/core/ids/recordId'
import { router } from 'expo-router'

/** Cooks a recipe, from where the person left it. */
export function openCook(recipeId: ThingId): void {
  router.navigate(`/cook/${recipeId}`)
}
