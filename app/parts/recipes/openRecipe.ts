import type { ThingId } from '@fendles/core/ids/recordId'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { openThing } from '../../base/frame/navigation/openThing'

export type RecipeSheet =
  | 'edit'
  | 'versions'
  /** Changes that the server refused or that couldn't be sent. */
  | 'recovery'
  /** Changes that didn't fit a newer version of the recipe. */
  | 'carry'
  | 'shopping'
  /** What was uncertain when the recipe was read. */
  | 'issues'
  | 'timesMade'
  | 'plan'
  | 'nutrition'
  | 'ask'

/** The sheet to open as soon as the recipe's page is shown. */
export const requestedSheet = createObservableValue<{
  recipeId: ThingId
  sheet: RecipeSheet
} | null>(null)

export function openRecipe(recipeId: ThingId, sheet?: RecipeSheet): void {
  requestedSheet.set(sheet ? { recipeId, sheet } : null)
  openThing({ thingId: recipeId, kind: 'recipe' })
}
