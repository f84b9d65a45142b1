import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  markRecipesMade,
  markRecipesNotMade,
  undoRecipesCounted,
} from '@fendles/client/writes/things/recipesMade'
import type { ThingId } from '@fendles/core/ids/recordId'
import { count } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { changeWithMessage } from '../../base/frame/changeWithMessage'
import { RECIPE_WORDING } from './recipeWording'

/** Increases the number of times that recipes were made, or decreases it if `isMade` is false. */
export async function markMade(
  client: LibraryClient,
  recipeIds: readonly ThingId[],
  { isMade }: { isMade: boolean },
): Promise<void> {
  if (recipeIds.length === 0) return
  const mark = isMade ? markRecipesMade : markRecipesNotMade
  const did = isMade ? RECIPE_WORDING.madeIt : RECIPE_WORDING.notMade
  await changeWithMessage({
    change: () => client.write(mark, recipeIds),
    undo: (counted) => client.write(undoRecipesCounted, counted),
    did: recipeIds.length === 1 ? did : `${did}: ${count(recipeIds.length, 'recipe')}`,
    failed: failure({ verb: 'save', object: 'that', detail: 'nothing changed' }),
  })
}
