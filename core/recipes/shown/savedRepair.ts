import { liveRecordsOf } from '../records/liveRecords'
import { matchingRecipeRepair } from '../records/recipeRepairs'
import type { RecipeRepair } from '../records/recordContents'
import type { ShownRecipe } from './shownRecipe'

/**
 * Finds the stored repair of a recipe version. A repair is the version read again with better
 * rules, and is shown instead of it.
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
