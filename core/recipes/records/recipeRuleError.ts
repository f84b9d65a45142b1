/** Thrown if a rule forbids a change to a recipe. The message is shown to the person. */
export class RecipeRuleError extends Error {
  override name = 'RecipeRuleError'
}

/** Thrown if the recipe is no longer as the person saw it. */
export class RecipeChangedError extends RecipeRuleError {
  override name = 'RecipeChangedError'
}

/** Thrown if the person must first review changes that the server refused. */
export class RecipeReviewNeededError extends RecipeRuleError {
  override name = 'RecipeReviewNeededError'
}
