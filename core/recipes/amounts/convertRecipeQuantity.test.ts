import { expect, test } from 'vitest'
import { convertRecipeQuantity, recipeCountGrams } from './convertRecipeQuantity'

type Conversion = Parameters<typeof convertRecipeQuantity>[0]

const food = (...portions: [amount: number, unit: string, grams: number][]) => ({
  portions: portions.map(([amount, unit, grams]) => ({ amount, unit, grams })),
})
const flour = food([1, 'cup', 125])

test.each([
  ['2 kg to pounds', { amount: 2, unit: 'kg', to: 'lb' }, 4.40925],
  [
    'metric cups to US cups',
    {
      amount: 1,
      unit: 'cup',
      to: 'cup',
      volumeConvention: 'metric',
      toVolumeConvention: 'us',
    },
    1.05669,
  ],
  ['cups to cups, whatever their size', { amount: 3, unit: 'cups', to: 'cup' }, 3],
  [
    'a British pint to ml',
    { amount: 1, unit: 'pint', to: 'ml', volumeConvention: 'metric' },
    568.261,
  ],
  ['a US cup to ml', { amount: 1, unit: 'cup', to: 'ml', volumeConvention: 'us' }, 236.588],
  [
    'a US cup of flour to grams',
    { amount: 1, unit: 'cup', to: 'g', food: flour, volumeConvention: 'us' },
    125,
  ],
  [
    'a metric cup of flour to grams',
    { amount: 1, unit: 'cup', to: 'g', food: flour, volumeConvention: 'metric' },
    132.086,
  ],
  [
    'teaspoons to grams, if the weight of a cup is known',
    { amount: 2, unit: 'tsp', to: 'g', food: flour },
    5.20833,
  ],
  [
    'grams of flour to cups',
    {
      amount: 100,
      unit: 'g',
      to: 'cup',
      food: flour,
      volumeConvention: 'us',
    },
    0.8,
  ],
  [
    'a cup to grams, using the first of two known weights',
    {
      amount: 1,
      unit: 'cup',
      to: 'g',
      volumeConvention: 'us',
      food: food([1, 'cup', 160], [1, 'cup', 115]),
    },
    160,
  ],
  ['cloves to grams', { amount: 3, unit: 'cloves', to: 'g', food: food([1, 'clove', 3]) }, 9],
] as [string, Conversion, number][])('converts %s', (_, conversion, amount) => {
  expect(convertRecipeQuantity(conversion)).toBeCloseTo(amount, 3)
})

test.each([
  [
    'cups of unknown size to US cups',
    { amount: 1, unit: 'cup', to: 'cup', toVolumeConvention: 'us' },
  ],
  ['a cup of unknown size to grams', { amount: 1, unit: 'cup', to: 'g', food: flour }],
  ['a unit without a known weight', { amount: 3, unit: 'handful', to: 'g', food: flour }],
  ['an amount of zero', { amount: 0, unit: 'g', to: 'kg' }],
  ['an infinite amount', { amount: Number.POSITIVE_INFINITY, unit: 'g', to: 'kg' }],
  ['an amount if the result is too large for a number', { amount: 1e308, unit: 'kg', to: 'g' }],
] as [string, Conversion][])('doesn’t convert %s', (_, conversion) => {
  expect(convertRecipeQuantity(conversion)).toBeNull()
})

test.each([
  ['an onion', 'large onions, chopped', food([1, 'onion', 150]), 150],
  ['a clove of garlic', 'cloves garlic', food([1, 'clove', 3], [1, 'garlic', 40]), 3],
])('finds the weight of %s', (_, name, portions, grams) => {
  expect(recipeCountGrams(portions, name)).toBe(grams)
})

test.each([
  ['with two different weights', 'eggs', food([1, 'egg', 50], [1, 'egg', 60])],
  ['without a name', '', food([1, 'egg', 50])],
])('finds no weight for an ingredient %s', (_, name, portions) => {
  expect(recipeCountGrams(portions, name)).toBeNull()
})
