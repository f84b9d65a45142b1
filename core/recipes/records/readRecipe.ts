import { type ComposedRecipe, composeRecipe } from './composeRecipe'
import { matchingRecipeRepair } from './recipeRepairs'
import type {
  Amount,
  RecipeIssue,
  RecipeRepair,
  RecipeSelection,
  RecipeVersion,
  SavedChange,
} from './recordContents'
import { withSavedChanges } from './savedChanges'

type RecipeToRead = {
  /** Newest first. */
  versions: readonly { id: string; content: RecipeVersion }[]
  selection: RecipeSelection | null
  /** The changes to all versions, oldest first. */
  personalChanges: readonly SavedChange[]
  repairs?: readonly RecipeRepair[]
  /** Versions that the person can choose but that aren't shown automatically. */
  apartVersionIds?: ReadonlySet<string>
}

export type RecipeRead =
  | {
      status: 'ready'
      /** The id of the version shown. */
      id: string
      recipe: ComposedRecipe
      /** The version without changes. */
      original: RecipeVersion
      /** The repair that `recipe` is taken from, if there is one for this version and its changes. */
      repair: RecipeRepair | null
      reviewNeeded: boolean
      newerVersionId: string | null
      /** The newest version in `apartVersionIds` that isn't the one shown. */
      otherVersionId: string | null
    }
  /**
   * The person must choose a version. Either they have changed several versions, or the one they
   * have changed isn't shown automatically.
   */
  | { status: 'choose'; ids: string[] }
  | { status: 'none' }
  | { status: 'missing_version'; id: string }

/** Returns the recipe to show: the selected version, with the changes made to it. */
export function readRecipe(request: RecipeToRead): RecipeRead {
  const { versions, personalChanges, apartVersionIds } = request
  const isApart = (id: string) => apartVersionIds?.has(id) ?? false
  const offered = versions.map(({ id }) => id).filter((id) => !isApart(id))

  const chosenId = request.selection?.sourceRevisionId
  const choice = chosenId
    ? ({ status: 'selected', id: chosenId } as const)
    : initialRecipeVersion(
        offered,
        personalChanges.map(({ content }) => content.sourceRevisionId),
      )
  if (choice.status !== 'selected') return choice

  const { id } = choice
  const original = versions.find((version) => version.id === id)?.content
  if (!original) return { status: 'missing_version', id }
  const changes = personalChanges.filter(({ content }) => content.sourceRevisionId === id)
  const changed = { versionId: id, base: original, personalChanges: changes }
  const repair = matchingRecipeRepair(changed, request.repairs ?? [])
  // A repaired version already includes the person's changes.
  const recipe = repair ? composeRecipe(repair.result, []) : withSavedChanges(original, changes)
  const [newestId] = offered
  return {
    status: 'ready',
    id,
    recipe,
    original,
    repair,
    reviewNeeded: recipeNeedsReview(recipe, original.issues),
    newerVersionId: newestId && newestId !== id ? newestId : null,
    otherVersionId: versions.find((other) => isApart(other.id) && other.id !== id)?.id ?? null,
  }
}

export function recipeNeedsReview(
  recipe: Pick<ComposedRecipe, 'yield' | 'steps' | 'ingredients'>,
  issues: readonly Pick<RecipeIssue, 'acknowledged'>[],
): boolean {
  return (
    issues.some(({ acknowledged }) => !acknowledged) ||
    recipe.yield === null ||
    recipe.steps.length === 0 ||
    recipe.ingredients.some(({ amount }) => isUnclear(amount))
  )
}

/** If no version was selected, picks the one that the person has changed, or else the newest. */
function initialRecipeVersion(offered: readonly string[], editedIds: readonly string[]) {
  const edited = [...new Set(editedIds)]
  if (edited.length > 1 || edited.some((id) => !offered.includes(id))) {
    return { status: 'choose', ids: edited } as const
  }
  const id = edited[0] ?? offered[0]
  return id ? ({ status: 'selected', id } as const) : ({ status: 'none' } as const)
}

function isUnclear({ value, expression }: Amount): boolean {
  switch (expression?.kind) {
    case undefined:
      return value === null
    case 'unknown':
      return true
    case 'range':
      return !expression.upper
    case 'sum':
      return expression.extra !== undefined
    default:
      return false
  }
}
