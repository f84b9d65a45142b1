import { z } from 'zod'
import { number, text, texts } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

/** In older recipes, ingredients can be plain texts. */
const ingredient = z.preprocess(
  (stored) => (typeof stored === 'string' ? { text: stored } : stored),
  z.looseObject({
    text: z.string(),
    qty: z.number().nullish(),
    unit: z.string().nullish(),
  }),
)

export const recipe = defineThingKind({
  wording: { one: 'a recipe', many: 'Recipes', label: 'Recipe' },
  // This state has no menu text, because it ends when the recipe's `madeCount` falls to zero.
  removalTextByState: { made: null },
  filters: [{ key: 'made', label: 'Made', match: ['made'] }],
  picture: 'imageUrl',
  page: 'sourceUrl',
  attributes: z.looseObject({
    kind: z.literal('recipe'),
    ingredients: z.array(ingredient).optional(),
    steps: texts,
    servings: number,
    totalMinutes: number,
    prepMinutes: number,
    cookMinutes: number,
    cuisine: text,
    mealType: text,
    dietary: texts,
    sourceUrl: text,
    imageUrl: text,
  }),
})
