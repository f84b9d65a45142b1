import { expect, test } from 'vitest'
import type { Amount } from '../records/recordContents'
import { testAmount } from '../records/testRecords'
import { recipeFoodPortionMatchesIngredient } from './portionMatches'

const oneOf = (text: string): Amount => ({
  ...testAmount(text, 1),
  expression: { kind: 'measure', part: { value: 1, unit: null, text } },
})
const spoons = testAmount('2 tbsp', 2, 'tbsp')

test.each([
  ['1 large egg', oneOf('1'), 'large', 'matches'],
  ['1 medium egg', oneOf('1'), 'medium (2-1/4" dia)', 'matches'],
  ['large eggs, beaten', testAmount('2', 2), 'large', 'matches'],
  ['small eggs', testAmount('2', 2), 'large', 'doesn’t match'],
  ['large eggs', testAmount('some', null), 'large', 'doesn’t match'],
  ['2 US tbsp egg', { ...spoons, volumeConvention: 'us' as const }, 'cup, beaten', 'matches'],
  // The spoon's size is unknown.
  ['2 tbsp egg', spoons, 'cup, beaten', 'doesn’t match'],
  ['2 cloves egg', testAmount('2 cloves', 2, 'cloves'), 'cup, beaten', 'doesn’t match'],
])('the ingredient "%s" $3 the portion "$2"', (text, amount, unit, outcome) => {
  const food = { name: 'Egg, whole' }
  const isMatch = recipeFoodPortionMatchesIngredient({ text, amount }, food, { unit })
  expect(isMatch).toBe(outcome === 'matches')
})
