import { testIngredient } from '@fendles/core/recipes/records/testRecords'
import { testRecipe } from '@fendles/core/recipes/shown/testRecipe'
import { expect, test } from 'vitest'
import { buildRecipeTexts } from '../recipes/buildRecipeTexts'
import { markdownOf } from './markdownBlocks'
import { recipeSections } from './recipePage'

test('lists ingredients without a heading before those under a heading such as “Sauce”', () => {
  const ingredients = [
    { ...testIngredient('tomato', 'tomato'), group: 'Sauce' },
    testIngredient('egg', 'egg'),
  ]
  const texts = buildRecipeTexts({ shown: testRecipe({ ingredients }), locale: 'en-US' })
  const sections = recipeSections(texts, { belonging: [], timesMade: [] })
  const text = sections.map(markdownOf).join('\n\n')
  expect(text).toContain('## Ingredients\n\n- 1 egg\n\n### Sauce\n\n- 1 tomato')
})
