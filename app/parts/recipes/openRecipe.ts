import type { ThingId } from '@fendles/core/ids/recordId'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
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
export const requestedSheet = createWatchedValue<{ recipeId: ThingId; sheet: RecipeSheet } | null>(
  null,
)

/** Opens a recipe's page and, if given, one of its sheets. */
export function openRecipe(recipeId: ThingId, sheet?: RecipeSheet): void {
  requestedSheet.set(sheet ? { recipeId, sheet } : null)
  openThing({ thingId: recipeId, kind: 'recipe' })
}
