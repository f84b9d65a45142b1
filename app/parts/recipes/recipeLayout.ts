/** Measures that only recipes have. Gaps, margins and corners are the app's own. */
export const RECIPE_LAYOUT = {
  /** The drawing beside an ingredient, and the one over a tool. */
  ingredientArt: 40,
  toolArt: 72,
  /** The column in which a step's number stands. */
  stepNumber: 28,
  /** How wide cooking mode gets on large screens. */
  cookWidth: 760,
}
