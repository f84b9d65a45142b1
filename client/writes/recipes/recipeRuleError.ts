import type { RecipeProblem } from '@fendles/core/recipes/recipeProblem'

/** A write refuses by a rule of recipes. Its message is for the person. */
export class RecipeRuleError extends Error {
  override name = 'RecipeRuleError'
}

export function refuse(problem: RecipeProblem | null): void {
  if (problem) throw new RecipeRuleError(problem.message)
}
