/** Sizes that only recipes need. Spacing and corners come from the app's design tokens. */
export const RECIPE_LAYOUT = {
  /** The drawing next to an ingredient. */
  ingredientArt: 40,
  /** The drawing above the name of a tool. */
  toolArt: 72,
  /** The minimum width of the column with step numbers. */
  stepNumber: 28,
  /** The maximum width of cooking mode on large screens. */
  cookWidth: 760,
}
