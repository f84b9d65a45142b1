import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  markRecipesMade,
  markRecipesNotMade,
  undoRecipesCounted,
} from '@fendles/client/writes/things/recipesMade'
import type { ThingId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { changeWithMessage } from '../../base/frame/changeWithMessage'
import { RECIPE_WORDING } from './recipeWording'

/** Counts the recipe as made once more, or once less if `isMade` is false. */
export async function markMade(
  client: LibraryClient,
  recipeId: ThingId,
  { isMade }: { isMade: boolean },
): Promise<void> {
  await changeWithMessage({
    change: () => client.write(isMade ? markRecipesMade : markRecipesNotMade, [recipeId]),
    undo: (counted) => client.write(undoRecipesCounted, counted),
    did: ([counted]) => (isMade ? RECIPE_WORDING.madeIt : notMadeWording(counted?.count ?? 0)),
    failed: failure({ verb: 'save', object: 'that', detail: 'nothing changed' }),
  })
}

function notMadeWording(timesLeft: number): string {
  if (timesLeft === 0) return RECIPE_WORDING.notMade
  return `Still made ${timesLeft === 1 ? 'once' : `${timesLeft} times`}`
}
