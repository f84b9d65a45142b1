import { compareTexts } from '../../values/compareTexts'
import { isSameValue } from '../../values/isSameValue'
import type { RecipeRepair, RecipeVersion, SavedChange } from './recordContents'

// A repair is a recipe version that was read again with better rules. Repairs are no longer created, but libraries may
// still contain some.

/** Repairs by later algorithms are ignored, because this app may not be able to show them. */
const MAX_ALGORITHM_VERSION = 4

type ChangedVersion = {
  versionId: string
  base: RecipeVersion
  personalChanges: readonly SavedChange[]
}

type FinishedRepair = RecipeRepair & { result: RecipeVersion }

/**
 * Null if no repair was made for exactly this version with these changes, or if the latest repairs contradict each
 * other.
 */
export function matchingRecipeRepair(
  { versionId, base, personalChanges }: ChangedVersion,
  repairs: readonly RecipeRepair[],
): FinishedRepair | null {
  const [newest, ...others] = repairs
    .filter(
      (repair): repair is FinishedRepair =>
        recipeRepairIsFinished(repair) &&
        repair.algorithmVersion <= MAX_ALGORITHM_VERSION &&
        repair.sourceRevisionId === versionId &&
        isSameValue(repair.base, base) &&
        isSameValue(repair.personalChanges, personalChanges),
    )
    .toSorted((a, b) => compareRecency(b, a))
  if (!newest) return null
  const isAmbiguous = others.some(
    (repair) => compareRecency(repair, newest) === 0 && !isSameValue(repair.result, newest.result),
  )
  return isAmbiguous ? null : newest
}

export function recipeRepairIsFinished({ status, result }: { status: unknown; result?: unknown }) {
  return (status === 'ready' || status === 'incomplete') && !!result
}

function compareRecency(a: RecipeRepair, b: RecipeRepair): number {
  return a.algorithmVersion - b.algorithmVersion || compareTexts(a.startedAt, b.startedAt)
}
