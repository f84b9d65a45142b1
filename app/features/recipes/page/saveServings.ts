import { whyNotSynced } from '@fendles/app/base/library/whyNotSynced'
import { readWithSavedVersion } from '@fendles/app/parts/recipes/cook/readWithSavedVersion'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { changesOf } from '@fendles/core/recipes/reader/guardedChange'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import { selectRecipeServings, wholeBatch } from '@fendles/core/recipes/records/recipeServings'
import type { OpenedRecipe } from '../openedRecipe'

/** Returns the new revision of the recipe's `selection` record. */
export async function saveServings(
  client: LibraryClient,
  { thing: { thingId: recipeId }, reader }: OpenedRecipe,
  servings: number,
): Promise<number> {
  const read = await readWithSavedVersion(client, { recipeId, reader })
  if (read.status === 'failed') {
    const { why } = read
    throw new RecipeRuleError(
      why && why !== 'updated' ? whyNotSynced(why) : RECIPE_WORDING.saveFailed,
    )
  }
  const { recipe } = read
  if (recipe.status !== 'ready') throw new RecipeRuleError(RECIPE_WORDING.saveFailed)
  const { id, original, selectionRow } = recipe
  const before = recipe.selection ?? wholeBatch(id, recipe.recipe.yield)
  const choice = selectRecipeServings(before, recipe.recipe.yield, servings)
  if (choice.status !== 'ready') throw new RecipeRuleError(RECIPE_WORDING.saveFailed)
  await reader.updateSelection(recipeId, {
    base: original,
    personalChanges: changesOf(recipe),
    selection: choice.selection,
    expectedSelection: selectionRow && { id: selectionRow.id, revision: selectionRow.revision },
  })
  return (selectionRow?.revision ?? 0) + 1
}
