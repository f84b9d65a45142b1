import { expect, test } from 'vitest'
import { pluralizeIngredient, splitLeadingUnit } from './countedUnits'

test.each([
  ['Cloves garlic, minced', 1, 'Clove garlic, minced'],
  ['large onion, finely chopped', 2, 'large onions, finely chopped'],
  ['Eggs', 0.5, 'Egg'],
  ['tomato', 3, 'tomatoes'],
  ['shrimp', 3, 'shrimp'],
  ['slices bread', 1, 'slice bread'],
  // A name that contains an amount stays as it is.
  ['2 eggs', 1, '2 eggs'],
  ['egg (medium)', 2, 'eggs (medium)'],
  ['Bay leaf', 2, 'Bay leaves'],
  // A unit without a food stays as it is.
  ['leaf', 2, 'leaf'],
  ['egg', Number.NaN, 'egg'],
])('writes "$0" as "$2" if the count is $1', (name, count, named) => {
  expect(pluralizeIngredient(name, count)).toBe(named)
})

test('splits a unit from the food that follows', () => {
  expect(splitLeadingUnit('cloves garlic')).toEqual({ word: 'cloves', rest: 'garlic' })
  expect(splitLeadingUnit('2 cups flour')).toBeNull()
  expect(splitLeadingUnit('cloves')).toBeNull()
})
