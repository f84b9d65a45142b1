/** A change of a recipe is refused by its rules. The message is for the person. */
export class RecipeRuleError extends Error {
  override name = 'RecipeRuleError'
}

/** What the person saw isn't what stands there now. */
export class RecipeChangedError extends RecipeRuleError {
  override name = 'RecipeChangedError'
}

/** The person first has to review what the server refused. */
export class RecipeReviewNeededError extends RecipeRuleError {
  override name = 'RecipeReviewNeededError'
}
