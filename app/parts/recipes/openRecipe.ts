import type { ThingId } from '@fendles/core/ids/recordId'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { openThing } from '../../base/frame/navigation/openThing'

/** The sheets of a recipe's page that others may ask for. */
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

/** What the page of a recipe is to open as soon as it shows. */
export const askedSheet = createWatchedValue<{ recipeId: ThingId; sheet: RecipeSheet } | null>(null)

/** Goes to the page of a recipe, and opens one of its sheets there. */
export function openRecipe(recipeId: ThingId, sheet?: RecipeSheet): void {
  askedSheet.set(sheet ? { recipeId, sheet } : null)
  openThing({ thingId: recipeId, kind: 'recipe' })
}
