import { liveRecordsOf } from '../records/liveRecords'
import { matchingRecipeRepair } from '../records/recipeRepairs'
import type { RecipeRepair } from '../records/recordContents'
import type { ShownRecipe } from './shownRecipe'

/**
 * Finds the repair that the app shows instead of a recipe version: the same recipe, read again with
 * better rules.
 */
export function savedRepairOf(shown: ShownRecipe): RecipeRepair | null {
  if (shown.status !== 'ready') return null
  const { id: versionId, original: base, state } = shown
  const personalChanges = shown.personalChanges.filter(
    ({ content }) => content.sourceRevisionId === versionId,
  )
  const repairs = liveRecordsOf(state.records, 'recipe_repair').map(({ content }) => content)
  return matchingRecipeRepair({ versionId, base, personalChanges }, repairs)
}
