import { changeShoppingList } from '@fendles/client/writes/shopping/changeShoppingList'
import type { WritableLibrary } from '@fendles/client/writes/writableLibrary'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import { isShown, type ShownRecipe } from '@fendles/core/recipes/shown/shownRecipe'
import { planCorrectRecipe } from '@fendles/core/shopping/recipesOnList'
import { recipeToBuy } from './recipeToBuy'

type Recipe = { recipeId: ThingId; reader: Pick<RecipeReader, 'view'> }

export async function changeRecipeAndShoppingList<Result>(
  client: Pick<WritableLibrary, 'write'>,
  { recipeId, reader }: Recipe,
  change: () => Promise<Result>,
): Promise<Result> {
  const before = await reader.view({ recipeId })
  const result = await change()
  const after = await reader.view({ recipeId })
  if (!isShown(before) || !isShown(after)) return result
  const toBuy = (shown: ShownRecipe) =>
    recipeToBuy(shown, { thingId: recipeId, name: shown.context.name })
  const corrected = { before: toBuy(before), after: toBuy(after) }
  await client.write(changeShoppingList, (context) => planCorrectRecipe(corrected, context))
  return result
}
