import { expect, test } from 'vitest'
import { processorTime } from '../../values/testProcessorTime'
import { recipeIngredientExtraWords } from './recipeIngredientExtraWords'
import { recipeIngredientPresentation } from './recipeIngredientPresentation'

test.each([
  ['2 eggs', ['2', 2, null], '2', 'eggs', '2'],
  ['200 g butter, softened', ['200 g', 200, 'g'], '200 g', 'butter, softened', '200 g'],
  ['2 cloves garlic', ['2 cloves', 2, 'clove'], '2 cloves', 'garlic', '2 cloves'],
  ['3 eggs', ['3', 3, null], '3 eggs', 'eggs', '3'],
  ['large eggs', ['3', 3, null], '3 egg', 'large eggs', '3'],
  ['a pinch of salt', ['a pinch', null, null], 'a pinch', 'a pinch of salt', ''],
  ['butter, 200 g', ['', 200, 'g'], '200 g', 'butter', '200 g'],
  ['butter (about 200 g)', ['', 200, 'g'], '', 'butter (about 200 g)', ''],
  ['1 (400 g) can tomatoes', ['', 400, 'g'], '400 g', 'tomatoes', '400 g'],
  ['1 1/2 cups of flour', ['1 1/2 cups', 1.5, 'cup'], '350 ml', 'flour', '350 ml'],
  ['~~2 cups~~ flour', ['', 2, 'cup'], '2 cups', 'flour', '2 cups'],
  // Never cuts a word in two.
  ['2 cups flour', ['2 c', null, null], '2 c', '2 cups flour', '2 c'],
  ['', ['', null, null], '', '', ''],
] as const)(
  'separates the name and the amount in %j',
  (text, [written, value, unit], formatted, name, amount) => {
    expect(
      recipeIngredientPresentation({ text, amount: { text: written, value, unit }, formatted }),
    ).toEqual({ name, amount })
  },
)

test.each([
  ['salt, optional', 'finely ground', ['finely ground', 'to taste']],
  ['salt', 'Finely  ground, to taste', ['Finely ground, to taste', 'optional']],
  ['finely ground salt', 'finely ground', ['to taste', 'optional']],
])('shows nothing twice for the name “%s” and the preparation “%s”', (name, preparation, words) => {
  const line = { name, preparation, wordsOnlyAmount: 'to taste', optional: true }
  expect(recipeIngredientExtraWords(line)).toEqual(words)
})

test('reads a line of any length quickly', () => {
  const time = processorTime(() => {
    for (const part of ['1 ', '(', '1/', 'a ', '1,', '½ ', '- ', '~', ' '])
      recipeIngredientPresentation({
        text: part.repeat(20_000),
        formatted: part.repeat(250),
        amount: { text: '1', value: 1, unit: 'g' },
      })
  })
  expect(time).toBeLessThan(5000)
})
