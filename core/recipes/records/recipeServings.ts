import { RecipeRuleError } from './recipeRuleError'
import { type RecipeSelection, recipeSelectionSchema } from './recordContents'

export const MIN_RECIPE_SERVINGS = 0.5

type ServingsChoice =
  | { status: 'ready'; selection: RecipeSelection }
  | { status: 'invalid' }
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

/** The default selection: cook the recipe as written, and eat one serving. */
export function wholeBatch(sourceRevisionId: string, servings: number | null): RecipeSelection {
  const cookingServings = servings !== null && servings > 0 ? servings : null
  return {
    kind: 'selection',
    sourceRevisionId,
    cookingServings,
    batchScale: 1,
    portion:
      cookingServings === null ? null : { kind: 'servings', amount: Math.min(1, cookingServings) },
    finishedWeight: null,
  }
}

export function expectBatchOf(
  { cookingServings, batchScale }: Pick<RecipeSelection, 'cookingServings' | 'batchScale'>,
  servingsMade: number | null,
): void {
  if (cookingServings === null) return
  const difference = Math.abs(batchScale - cookingServings / (servingsMade ?? Number.NaN))
  // Rounding can make the last digits differ.
  if (difference <= Number.EPSILON * Math.max(1, batchScale)) return
  throw new RecipeRuleError('The batch size and recipe yield do not agree.')
}
