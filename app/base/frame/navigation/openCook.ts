import type { ThingId } from '@fendles/core/ids/recordId'
import { openPageOnce } from './openPage'

/** Cooks a recipe, from where the person left it. */
export function openCook(recipeId: ThingId): void {
  openPageOnce(`/cook/${recipeId}`)
}
