import { canonicalJson } from '../../values/isSameValue'
import type { PersonalChange, RecipeSelection, SavedChange } from './recordContents'

type CookedVersion = {
  sourceRevisionId: string
  batchScale: number
  personalChanges: readonly SavedChange[]
  sessionChanges: readonly PersonalChange[]
}

/** Returns a different key when the recipe or its batch size has changed. */
export function recipeCookingVersion(version: CookedVersion): string {
  const { sourceRevisionId, batchScale, personalChanges, sessionChanges } = version
  const changes = personalChanges.map(({ content }) => content)
  return canonicalJson({ sourceRevisionId, batchScale, changes, sessionChanges })
}

/** Removes the finished dish's weight if it was measured for another batch size or before the recipe was changed. */
export function withValidFinishedWeight(
  selection: RecipeSelection,
  personalChanges: readonly SavedChange[],
  sessionChanges: readonly PersonalChange[] = [],
): RecipeSelection {
  const { finishedWeight, batchScale } = selection
  if (!finishedWeight) return selection
  const version = recipeCookingVersion({ ...selection, personalChanges, sessionChanges })
  const isStillValid =
    finishedWeight.batchScale === batchScale && finishedWeight.recipeVersion === version
  return isStillValid ? selection : { ...selection, finishedWeight: null }
}
