import { testAmount, testIngredient, testStep } from '@fendles/core/recipes/records/testRecords'
import { testRecipe } from '@fendles/core/recipes/shown/testRecipe'
import { expect, test } from 'vitest'
import { amountsLineOf } from './stepWords'

test.each([
  { scale: 2, cups: 2, words: '4 cups Butter (4 sticks)' },
  { scale: 1, cups: 1, words: '1 cup Butter (1 stick)' },
])('a step takes $words', ({ scale, cups, words }) => {
  const butter = testIngredient('butter', 'butter (2 sticks)', testAmount('2 cups', 2, 'cup'))
  const use = { id: 'use', ingredientId: 'butter', amount: testAmount('', cups, 'cup') }
  const step = testStep('melt', 'Melt it', { ingredientUses: [use] })
  const shown = testRecipe({ ingredients: [butter], steps: [step] })
  expect(amountsLineOf(shown, step, { scale, units: 'us', locale: 'en-US' })).toBe(words)
})
