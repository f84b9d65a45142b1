import type { TextStyleName } from '@fendles/design/type/typeScale'

/** The `type` of each text of a recipe, so that its page, its form and its sheets read alike. */
export const RECIPE_TYPE = {
  /** "Ingredients", "Steps". */
  sectionTitle: 'blockTitle',
  /** "For the dough", over some of the ingredients or steps. */
  group: 'name',
  ingredient: 'body',
  amount: 'control',
  stepText: 'body',
  toolName: 'subhead',
  toolSize: 'footnote',
  /** What a recipe says of its state, and the bands that ask for a look. */
  stateLine: 'callout',
  /** Words to press beside a line. */
  change: 'subhead',
} satisfies Record<string, TextStyleName>
