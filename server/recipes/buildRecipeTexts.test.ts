import { testAmount, testIngredient, testStep } from '@fendles/core/recipes/records/testRecords'
import { savedRecord, testRecipe } from '@fendles/core/recipes/shown/testRecipe'
import { expect, test } from 'vitest'
import { buildRecipeTexts } from './buildRecipeTexts'

test('exports the amounts in ingredients and steps for the servings that the person chose', () => {
  const selection = savedRecord('selection', {
    kind: 'selection',
    sourceRevisionId: 'version',
    cookingServings: 8,
    batchScale: 2,
    portion: null,
    finishedWeight: null,
  })
  const ingredients = [testIngredient('eggs', 'eggs', testAmount('2', 2))]
  const steps = [testStep('beat', 'Beat 2 eggs.')]
  const shown = testRecipe({ ingredients, steps }, [selection])
  expect(buildRecipeTexts({ shown, locale: 'en-US' })).toMatchObject({
    servings: 8,
    ingredients: [{ lines: ['4 eggs'] }],
    steps: ['Beat 4 eggs.'],
  })
})
