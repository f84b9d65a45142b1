import type { FoundRecipeChoices } from '@fendles/client/recipes/readingChoices'
import type { SourceJob } from '@fendles/core/recipes/records/recordContents'
import type {
  ReadingChoices,
  ReadingSelectionRequest,
  SourceOrigin,
} from '@fendles/core/wire/recipes'

type Comparison = Extract<ReadingChoices, { status: 'ready' }>
export type Candidate = Comparison['candidates'][number]
type OfferedRecipe = Candidate['savedRecipes'][number]

export type FoundRecipe = {
  id: string
  key: string
  /** Whether the recipe was found in the linked page or file, or in the person's own text. */
  sourceOrigin: SourceOrigin
  title: string
  /** The server's comparison with the saved recipes. Null until it is ready. */
  candidate: Candidate | null
  isChosen: boolean
  /** If set, the found recipe will be added to this saved recipe as a new version. */
  savedRecipe: OfferedRecipe | null
}

export function foundRecipes(
  { recipes }: Pick<SourceJob, 'recipes'>,
  { targets, comparison }: { targets: FoundRecipeChoices; comparison: ReadingChoices | undefined },
): FoundRecipe[] {
  const candidates = comparison?.status === 'ready' ? comparison.candidates : []
  return recipes.flatMap(({ key, sourceOrigin, title }) => {
    if (key === null || !sourceOrigin) return []
    const id = JSON.stringify([sourceOrigin, key])
    const candidate =
      candidates.find(
        ({ candidate: { recipeKey, sourceOrigin: origin } }) =>
          recipeKey === key && origin === sourceOrigin,
      ) ?? null
    // The id of a saved recipe, or null for a new recipe. Undefined if the found recipe isn't chosen.
    const target = candidate?.unavailableReason ? undefined : targets[id]
    const savedRecipe = candidate?.savedRecipes.find(({ recipeId }) => recipeId === target) ?? null
    // If the chosen saved recipe is no longer offered, the person must choose again.
    const isGone = Boolean(candidate && target && !savedRecipe)
    const isChosen = target !== undefined && !isGone
    return { id, key, sourceOrigin, title, candidate, isChosen, savedRecipe }
  })
}

/** Null if nothing is chosen, or if the server hasn't compared every chosen recipe with the saved ones yet. */
export function selectionOf(
  found: readonly FoundRecipe[],
  comparison: ReadingChoices | undefined,
): ReadingSelectionRequest | null {
  const chosen = found.filter(({ isChosen }) => isChosen)
  if (comparison?.status !== 'ready' || chosen.length === 0) return null
  const { jobRevision } = comparison
  const selected = chosen.flatMap(({ key, sourceOrigin, candidate, savedRecipe }) => {
    if (!candidate) return []
    if (!savedRecipe) return { key, sourceOrigin }
    const { recipeId, expected } = savedRecipe
    const existingRecipe = { recipeId, expected, candidate: candidate.candidate, jobRevision }
    return { key, sourceOrigin, existingRecipe }
  })
  return selected.length === chosen.length ? { choices: selected } : null
}
