import { type ComposedRecipe, composeRecipe } from './composeRecipe'
import { liveRecordsOf } from './liveRecords'
import type { RecipeRecord, RecipeVersion, SavedChange } from './recordContents'

/** The person's changes to all versions of a recipe, or to one of them. Oldest first. */
export function savedChangesOf(
  records: readonly RecipeRecord[],
  versionId?: string,
): SavedChange[] {
  return liveRecordsOf(records, 'personal_change', 'legacy_change')
    .filter(({ content }) => versionId === undefined || content.sourceRevisionId === versionId)
    .map(({ id, revision, content }) => ({ id, revision, content }))
    .toReversed()
}

export function withSavedChanges(
  version: RecipeVersion,
  changes: readonly SavedChange[],
): ComposedRecipe {
  return composeRecipe(
    version,
    changes.map(({ content }) => content),
  )
}
