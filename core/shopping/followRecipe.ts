import type { LoadedRecipe } from '../recipes/reader/loadRecipe'
import { isShown } from '../recipes/shown/shownRecipe'
import { isSameValue } from '../values/isSameValue'
import type { ShoppingWrite } from '../wire/payloads/shoppingChange'
import { planCorrectRecipe } from './recipesOnList'
import { recipeToBuy } from './recipeToBuy'
import type { PlanContext } from './shoppingList'

/** Updates the shopping list after any change to a recipe. Does nothing if the same things are needed as before. */
export function planFollowRecipe(
  { before, after }: { before: LoadedRecipe; after: LoadedRecipe },
  context: PlanContext,
): ShoppingWrite[] {
  // While the person has to choose a version, or the chosen one isn't there, the list stays as it is.
  if (!isShown(before) || !isShown(after)) return []
  const needed = { before: recipeToBuy(before), after: recipeToBuy(after) }
  return isSameValue(needed.before, needed.after) ? [] : planCorrectRecipe(needed, context)
}
