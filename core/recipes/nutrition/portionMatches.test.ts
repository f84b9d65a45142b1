import { expect, test } from 'vitest'
import type { Amount } from '../records/recordContents'
import { testAmount } from '../records/testRecords'
import { recipeFoodPortionMatchesIngredient } from './portionMatches'

const oneOf = (text: string): Amount => ({
  ...testAmount(text, 1),
  expression: { kind: 'measure', part: { value: 1, unit: null, text } },
})
const spoons = testAmount('2 tbsp', 2, 'tbsp')

const matches = (text: string, unit: string, amount: Amount) =>
  recipeFoodPortionMatchesIngredient({ text, amount }, { name: 'Egg, whole' }, { unit })

test.each([
  ['1 large egg', 'large', oneOf('1')],
  ['1 medium egg', 'medium (2-1/4" dia)', oneOf('1')],
  ['large eggs, beaten', 'large', testAmount('2', 2)],
  ['2 US tbsp egg', 'cup, beaten', { ...spoons, volumeConvention: 'us' as const }],
])('the ingredient “%s” matches the portion “%s”', (text, unit, amount) => {
  expect(matches(text, unit, amount)).toBe(true)
})

test.each([
  ['small eggs', 'large', testAmount('2', 2)],
  // The number of eggs is unknown.
  ['large eggs', 'large', testAmount('some', null)],
  // The spoon's size is unknown.
  ['2 tbsp egg', 'cup, beaten', spoons],
  ['2 cloves egg', 'cup, beaten', testAmount('2 cloves', 2, 'cloves')],
])('the ingredient “%s” doesn’t match the portion “%s”', (text, unit, amount) => {
  expect(matches(text, unit, amount)).toBe(false)
})
