import type { ThingId } from '@fendles/core/ids/recordId'
import { openPageOnce } from './openPage'

/** Opens cooking mode, at the step where the person stopped. */
export function openCook(recipeId: ThingId): void {
  openPageOnce(`/cook/${recipeId}`)
}
