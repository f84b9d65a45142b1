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
  ['1 large egg', oneOf('1'), 'large', true],
  ['1 medium egg', oneOf('1'), 'medium (2-1/4" dia)', true],
  ['large eggs, beaten', testAmount('2', 2), 'large', true],
  ['small eggs', testAmount('2', 2), 'large', false],
  ['large eggs', testAmount('some', null), 'large', false],
  ['egg', { ...spoons, volumeConvention: 'us' as const }, 'cup, beaten', true],
  // The spoon's size is unknown.
  ['egg', spoons, 'cup, beaten', false],
  ['egg', testAmount('2 cloves', 2, 'cloves'), 'cup, beaten', false],
])('the ingredient "%s" matches the portion "$2": $3', (text, amount, unit, matches) => {
  const food = { name: 'Egg, whole' }
  expect(recipeFoodPortionMatchesIngredient({ text, amount }, food, { unit })).toBe(matches)
})
