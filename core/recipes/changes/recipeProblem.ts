import { RecipeChangedError, RecipeRuleError } from '../records/recipeRuleError'

/** Why a change of a recipe can't be made: by a rule, or because something is no longer as it was. */
export type RecipeProblem = { reason: 'not_allowed' | 'changed'; message: string }

export function notAllowed(message: string): RecipeProblem {
  return { reason: 'not_allowed', message }
}

export function changed(message: string): RecipeProblem {
  return { reason: 'changed', message }
}

/** Throws what a rule of recipes has against a change. */
export function refuse(problem: RecipeProblem | null): void {
  if (problem?.reason === 'changed') throw new RecipeChangedError(problem.message)
  if (problem) throw new RecipeRuleError(problem.message)
}
