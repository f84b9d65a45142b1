import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { ThingId } from '@fendles/core/ids/recordId'
import { changesOf } from '@fendles/core/recipes/reader/guardedChange'
import type { RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import { selectRecipeServings, wholeBatch } from '@fendles/core/recipes/records/recipeServings'
import { pageServings } from '@fendles/core/recipes/shown/pageServings'
import { whyNotSynced } from '../../base/library/whyNotSynced'
import { readWithSavedVersion } from './cook/readWithSavedVersion'
import { RECIPE_WORDING } from './recipeWording'

type Choice = { recipeId: ThingId; reader: RecipeReader; servings: number }

/**
 * Returns the revision of the recipe's `selection` record that contains these servings. That record says which version
 * to show, and how much to cook and to eat.
 */
export async function saveServings(
  client: LibraryClient,
  { recipeId, reader, servings }: Choice,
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
  const revision = selectionRow?.revision ?? 0
  const shown = pageServings(recipe)
  if (!shown.adjustable || shown.servings === servings) return revision
  const before = recipe.selection ?? wholeBatch(id, recipe.recipe.yield)
  const choice = selectRecipeServings(before, recipe.recipe.yield, servings)
  if (choice.status !== 'ready') throw new RecipeRuleError(RECIPE_WORDING.saveFailed)
  await reader.updateSelection(recipeId, {
    base: original,
    personalChanges: changesOf(recipe),
    selection: choice.selection,
    expectedSelection: selectionRow && { id: selectionRow.id, revision },
  })
  return revision + 1
}
