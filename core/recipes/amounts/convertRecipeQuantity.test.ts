import { expect, test } from 'vitest'
import { convertRecipeQuantity, recipeCountGrams } from './convertRecipeQuantity'

type Conversion = Parameters<typeof convertRecipeQuantity>[0]

const food = (...portions: [amount: number, unit: string, grams: number][]) => ({
  portions: portions.map(([amount, unit, grams]) => ({ amount, unit, grams })),
})
const flour = food([1, 'cup', 125])

test.each([
  ['2 kg in pounds', { amount: 2, unit: 'kg', to: 'lb' }, 4.40925],
  [
    'metric cups in US cups',
    {
      amount: 1,
      unit: 'cup',
      to: 'cup',
      volumeConvention: 'metric',
      toVolumeConvention: 'us',
    },
    1.05669,
  ],
  ['cups of no known size', { amount: 1, unit: 'cup', to: 'cup', toVolumeConvention: 'us' }, null],
  ['cups to cups, whatever their size', { amount: 3, unit: 'cups', to: 'cup' }, 3],
  ['a British pint', { amount: 1, unit: 'pint', to: 'ml', volumeConvention: 'metric' }, 568.261],
  ['a US cup in ml', { amount: 1, unit: 'cup', to: 'ml', volumeConvention: 'us' }, 236.588],
  ['a cup of flour', { amount: 1, unit: 'cup', to: 'g', food: flour, volumeConvention: 'us' }, 125],
  [
    'a metric cup of flour',
    { amount: 1, unit: 'cup', to: 'g', food: flour, volumeConvention: 'metric' },
    132.086,
  ],
  ['a cup of unknown size', { amount: 1, unit: 'cup', to: 'g', food: flour }, null],
  ['a spoon, by the weight of a cup', { amount: 2, unit: 'tsp', to: 'g', food: flour }, 5.20833],
  [
    'flour in cups',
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
    'two weights for one cup',
    {
      amount: 1,
      unit: 'cup',
      to: 'g',
      volumeConvention: 'us',
      food: food([1, 'cup', 160], [1, 'cup', 115]),
    },
    160,
  ],
  ['cloves', { amount: 3, unit: 'cloves', to: 'g', food: food([1, 'clove', 3]) }, 9],
  [
    'a unit that the food has no weight for',
    { amount: 3, unit: 'handful', to: 'g', food: flour },
    null,
  ],
  ['an amount of zero', { amount: 0, unit: 'g', to: 'kg' }, null],
  ['an infinite amount', { amount: Number.POSITIVE_INFINITY, unit: 'g', to: 'kg' }, null],
  ['a result that is too large for a number', { amount: 1e308, unit: 'kg', to: 'g' }, null],
] as [string, Conversion, number | null][])('converts %s: $2', (_, conversion, amount) => {
  const result = convertRecipeQuantity(conversion)
  expect(result.status === 'converted' ? result.amount : null).toEqual(
    amount === null ? null : expect.closeTo(amount, 3),
  )
})

test.each([
  ['large onions, chopped', food([1, 'onion', 150]), 150],
  ['cloves garlic', food([1, 'clove', 3], [1, 'garlic', 40]), 3],
  ['eggs', food([1, 'egg', 50], [1, 'egg', 60]), null],
  ['', food([1, 'egg', 50]), null],
])('finds the weight of one of %j: $2', (name, portions, grams) => {
  expect(recipeCountGrams(portions, name)).toBe(grams)
})
