/** An error whose message the app can show to the person. */
export class RecipeRuleError extends Error {
  override name = 'RecipeRuleError'
}

export class RecipeChangedError extends RecipeRuleError {
  override name = 'RecipeChangedError'
}

/** Thrown if the person must first review changes that the server refused. */
export class RecipeReviewNeededError extends RecipeRuleError {
  override name = 'RecipeReviewNeededError'
}
