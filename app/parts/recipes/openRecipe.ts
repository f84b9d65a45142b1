import type { ThingId } from '@fendles/core/ids/recordId'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { openThing } from '../../base/frame/navigation/openThing'

/** The sheets of a recipe's page that other pages can open. */
export type RecipeSheet =
  | 'edit'
  | 'versions'
  | 'recovery'
  | 'carry'
  | 'shopping'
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

/** Opens a recipe's page and, if given, one of its sheets. */
export function openRecipe(recipeId: ThingId, sheet?: RecipeSheet): void {
  requestedSheet.set(sheet ? { recipeId, sheet } : null)
  openThing({ thingId: recipeId, kind: 'recipe' })
}
