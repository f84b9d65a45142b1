import type { TextStyleName } from '@fendles/design/type/typeScale'

/** The text styles of recipes, so that the page, the form and the sheets look alike. */
export const RECIPE_TYPE = {
  /** "Ingredients", "Steps". */
  sectionTitle: 'blockTitle',
  /** "For the dough": the heading of a group of ingredients. */
  group: 'name',
  ingredient: 'body',
  amount: 'control',
  stepText: 'body',
  toolName: 'subhead',
  toolSize: 'footnote',
  /** For the state of a recipe and for warnings. */
  stateLine: 'callout',
  /** For a text button next to a line. */
  change: 'subhead',
} satisfies Record<string, TextStyleName>
