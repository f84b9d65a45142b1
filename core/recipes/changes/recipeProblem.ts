import { RecipeChangedError, RecipeRuleError } from '../records/recipeRuleError'

/** Why a change to a recipe is refused: a rule forbids it, or the recipe has changed in the meantime. */
export type RecipeProblem = { reason: 'not_allowed' | 'changed'; message: string }

export function notAllowed(message: string): RecipeProblem {
  return { reason: 'not_allowed', message }
}

export function changed(message: string): RecipeProblem {
  return { reason: 'changed', message }
}

export function refuseIf(problem: RecipeProblem | null): void {
  if (problem?.reason === 'changed') throw new RecipeChangedError(problem.message)
  if (problem) throw new RecipeRuleError(problem.message)
}
