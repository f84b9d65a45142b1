import type { ThingId } from '@fendles/core/ids/recordId'
import { openPageOnce } from './openPage'

export function openCook(recipeId: ThingId): void {
  openPageOnce(`/cook/${recipeId}`)
}
