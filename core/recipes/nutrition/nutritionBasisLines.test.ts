import { expect, test } from 'vitest'
import { nutritionBasisLines } from './nutritionBasisLines'
import type { NutritionBasis } from './recipeNutrition'

const nothing: NutritionBasis = { leftOut: [], typicalWeights: [], standIns: [], notScaled: [] }
const leftOut = (why: NutritionBasis['leftOut'][number]['why'], ...names: string[]) => ({
  leftOut: names.map((text) => ({ ingredientId: text, text, why, isSlight: false })),
})

test.each<[string, Partial<NutritionBasis>, string[]]>([
  ['nothing if every ingredient was counted', {}, []],
  [
    'an ingredient without an amount',
    leftOut('to_taste', 'Salt'),
    ['Leaves out salt: the recipe leaves the amount to you.'],
  ],
  [
    'ingredients that the person marked as unknown',
    leftOut('marked_unknown', 'Salt', 'Rum'),
    ['Leaves out salt and rum: you marked them as unknown.'],
  ],
  [
    'an ingredient without a known food',
    leftOut('no_food', 'USDA beef'),
    ['Leaves out USDA beef: no food found for it yet.'],
  ],
  [
    'several ingredients without a known food',
    leftOut('no_food', 'Salt', 'Pepper', 'McIntosh apple'),
    ['Leaves out salt, pepper and McIntosh apple: no food found for them yet.'],
  ],
  [
    'missing weights and approximate values',
    {
      ...leftOut('no_weight', 'Leeks'),
      typicalWeights: ['Onions', 'Eggs'],
      standIns: [{ text: 'Oat milk', food: 'Milk' }],
      notScaled: ['Beans'],
    },
    [
      'Leaves out leeks: no weight known yet.',
      'Uses a typical weight for onions and eggs.',
      'Counts beans as written: not scaled.',
      'Counts oat milk as milk, the nearest food listed.',
    ],
  ],
])('explains %s', (_case, basis, lines) => {
  expect(nutritionBasisLines({ ...nothing, ...basis })).toEqual(lines)
})
