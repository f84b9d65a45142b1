import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import { RECIPE_WORDING } from '../../parts/recipes/recipeWording'

/** Only the messages of broken rules are written for people. */
export function whyNotSaved(error: unknown): string {
  return error instanceof RecipeRuleError ? error.message : RECIPE_WORDING.saveFailed
}
