import { RecipeRuleError } from './recipeRuleError'
import { type RecipeSelection, recipeSelectionSchema } from './recordContents'

/** The fewest that a person can choose. */
export const MIN_RECIPE_SERVINGS = 0.5

type ServingsChoice =
  | { status: 'ready'; selection: RecipeSelection }
  | { status: 'invalid' }
  /** Nobody knows how many the recipe makes, so its amounts can't follow. */
  | { status: 'unknown_yield' }

export function selectRecipeServings(
  selection: RecipeSelection,
  servingsMade: number | null,
  servings: number,
): ServingsChoice {
  if (!(servings >= MIN_RECIPE_SERVINGS)) return { status: 'invalid' }
  if (!servingsMade || servingsMade < 0) return { status: 'unknown_yield' }
  const batchScale = servings / servingsMade
  const { data } = recipeSelectionSchema.safeParse({
    ...selection,
    cookingServings: servings,
    batchScale,
    portion: { kind: 'servings', amount: Math.min(1, servings) },
    finishedWeight: batchScale === selection.batchScale ? selection.finishedWeight : null,
  })
  return data ? { status: 'ready', selection: data } : { status: 'invalid' }
}

/** All that a version makes, and one serving of it to eat. */
export function wholeBatch(sourceRevisionId: string, servings: number | null): RecipeSelection {
  const known = servings !== null && servings > 0 ? servings : null
  return {
    kind: 'selection',
    sourceRevisionId,
    cookingServings: known,
    batchScale: 1,
    portion: known === null ? null : { kind: 'servings', amount: Math.min(1, known) },
    finishedWeight: null,
  }
}

/** The servings to cook and the size of the batch are two words for one thing. */
export function expectBatchOf(
  { cookingServings, batchScale }: Pick<RecipeSelection, 'cookingServings' | 'batchScale'>,
  servingsMade: number | null,
): void {
  if (cookingServings === null) return
  const off = Math.abs(batchScale - cookingServings / (servingsMade ?? Number.NaN))
  // A quotient can differ in its last digit from one device to another.
  if (off <= Number.EPSILON * Math.max(1, batchScale)) return
  throw new RecipeRuleError('The batch size and recipe yield do not agree.')
}
