import { expect, test } from 'vitest'
import { readIngredient } from '../amounts/readIngredient'
import { readStep } from '../amounts/stepLine'
import { testAmount, testChange, testIngredient, testStep } from '../records/testRecords'
import { stepText } from './recipeText'
import { amountsLineOf, stepPartsOf } from './stepWords'
import { savedRecord, testRecipe } from './testRecipe'

test('leaves out an amount that isn’t known for the step, and marks one that can’t be scaled', () => {
  const lines = ['2 cups flour (280 g)', '200 g sugar, from 400 g tins'].map((text, id) =>
    testIngredient(`${id}`, text, undefined, readIngredient({ text, group: null }, 'us')),
  )
  const uses = lines.map(({ id, amount }, index) => {
    return { id: `use${id}`, ingredientId: id ?? '', amount: index === 0 ? null : amount }
  })
  const step = testStep('mix', 'Mix it', { ingredientUses: uses })
  const shown = testRecipe({ ingredients: lines, steps: [step] })
  expect(amountsLineOf(shown, step, { scale: 2, units: 'metric', locale: 'en-US' })).toBe(
    'Flour · 200 g Sugar, not scaled',
  )
})

test.each([
  ['Melt the butter.', '200 g Butter'],
  ['Melt all of the soft butter.', '200 g Butter'],
  ['Melt 200 g soft butter.', '200 g Butter'],
  ['Heat the oven to 180. Melt butter.', '200 g Butter'],
  ['Melt 50 g of butter.', 'Butter'],
  ['Wait for 10 minutes with the butter.', '200 g Butter'],
  ['Melt 2 mini butter pats.', 'Butter'],
  ['Melt half of the butter.', 'Butter'],
  ['Melt half the butter.', 'Butter'],
  ['Melt 2 tbsp of the soft butter.', 'Butter'],
  ['Brush it with the remaining butter.', 'Butter'],
  ['Cut half of the cake. Add the butter.', '200 g Butter'],
])('lists the whole amount only if all butter is used: “%s” gives “%s”', (text, words) => {
  const butter = testIngredient('butter', 'butter', testAmount('200 g', 200, 'g'))
  const use = { id: 'use', ingredientId: 'butter', amount: butter.amount }
  const step = testStep('melt', text, { ingredientUses: [use] })
  const shown = testRecipe({ ingredients: [butter], steps: [step] })
  expect(amountsLineOf(shown, step, { scale: 1, units: 'metric', locale: 'en-US' })).toBe(words)
})

test.each([
  ['1.500 g', 1500, 'g', '1.500 g Mehl'],
  ['2 1/2 EL', 2.5, 'EL', '2½ EL Mehl'],
])('recognizes “%s” in a German step as the whole amount', (words, value, unit, listed) => {
  const flour = testIngredient('mehl', 'Mehl', testAmount(words, value, unit))
  const use = { id: 'use', ingredientId: 'mehl', amount: flour.amount }
  const step = testStep('mix', `${words} Mehl sieben.`, { ingredientUses: [use] })
  const shown = testRecipe({ ingredients: [flour], steps: [step] })
  expect(amountsLineOf(shown, step, { scale: 1, units: 'metric', locale: 'de' })).toBe(listed)
})

test.each([
  ['Beat half of the 2 eggs.', 'Beat half of the 4 eggs. Bananas'],
  ['Beat 2 eggs.', 'Beat 4 eggs. 6 Bananas'],
])('doubles the eggs in “%s”, and then lists the bananas that replace them', (text, words) => {
  const eggs = testIngredient('eggs', 'eggs', testAmount('2', 2))
  const use = { id: 'use', ingredientId: 'eggs', amount: eggs.amount }
  const value = { ...eggs, id: 'eggs', text: 'bananas', amount: testAmount('3', 3) }
  const change = testChange({ type: 'ingredient', id: 'eggs', value })
  const steps = [testStep('beat', text, { ingredientUses: [use] })]
  const shown = testRecipe({ ingredients: [eggs], steps }, [savedRecord('change', change)])
  const texts = shown.recipe.steps.flatMap((step) => {
    const options = { scale: 2, units: 'metric', locale: 'en-US' } as const
    return [
      stepPartsOf(shown, step, options)
        .map((part) => part.text)
        .join(''),
      amountsLineOf(shown, step, options),
    ]
  })
  expect(texts.join(' ')).toBe(words)
})

test.each([
  { scale: 2, cups: 2, words: '4 cups Butter (4 sticks)' },
  { scale: 1, cups: 1, words: '1 cup Butter (1 stick)' },
])('adjusts the sticks in “butter (2 sticks)” to the amount: $words', ({ scale, cups, words }) => {
  const butter = testIngredient('butter', 'butter (2 sticks)', testAmount('2 cups', 2, 'cup'))
  const use = { id: 'use', ingredientId: 'butter', amount: testAmount('', cups, 'cup') }
  const step = testStep('melt', 'Melt it', { ingredientUses: [use] })
  const shown = testRecipe({ ingredients: [butter], steps: [step] })
  expect(amountsLineOf(shown, step, { scale, units: 'us', locale: 'en-US' })).toBe(words)
})

test('a temperature without a scale has that of the recipe’s other steps', () => {
  const lines = ['Heat the oven to 350°F.', 'Cool it to 200 degrees.']
  const steps = lines.map((text, index) => testStep(`${index}`, text, readStep(text)))
  const shown = testRecipe({ steps })
  const texts = steps.map((step) =>
    stepText(stepPartsOf(shown, step, { scale: 1, units: 'metric', locale: 'en-US' })),
  )
  expect(texts).toEqual(['Heat the oven to 175°C.', 'Cool it to 95°C.'])
})
