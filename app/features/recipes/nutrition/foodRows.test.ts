/*
 * Checks the path from a recipe to the texts on the nutrition page: ingredient rows, portion
 * wording and label lines. Two of the tests share `muesli`, a recipe in which just the oats have a
 * food. The label test passes its nutrients in directly, so it can set an upper value.
 */
import { batchNutrition, servingEnergy } from '@fendles/app/parts/recipes/shown/servingEnergy'
import { nutritionOf } from '@fendles/core/recipes/reader/nutritionOf'
import type { ChosenFood } from '@fendles/core/recipes/records/recordContents'
import {
  testAmount,
  testFood,
  testIngredient,
  testSelection,
} from '@fendles/core/recipes/records/testRecords'
import { savedRecord, testRecipe } from '@fendles/core/recipes/shown/testRecipe'
import { expect, test } from 'vitest'
import { foodRows } from './foodRows'
import { labelLines } from './labelLines'
import { portionWording } from './portionWording'

const grams = (value: number) => testAmount(`${value} g`, value, 'g')

const oats: ChosenFood = {
  type: 'package',
  label: 'Oats',
  servingGrams: 100,
  calories: 380,
  protein: 12,
  carbs: 60,
  fat: 7,
}

/** A recipe for four, cooked for eight. */
function muesli() {
  // The record below is tied to this ingredient by the id `oats`, so the two ids must stay equal.
  const oat = testIngredient('oats', 'oats', grams(400))
  const food = testFood({ ingredientId: 'oats', amount: oat.amount, food: oats })
  return testRecipe(
    {
      ingredients: [
        oat,
        testIngredient('honey', 'honey', grams(20)),
        testIngredient('milk', 'dried milk (400 g tins)', grams(20)),
        testIngredient('nuts', 'nuts', grams(100), { optional: true }),
      ],
    },
    [
      savedRecord('food', food),
      savedRecord('selection', testSelection({ cookingServings: 8, batchScale: 2 })),
    ],
  )
}

// The batch scale of 2 turns 20 g of honey into 40 g and 400 g of oats into 800 g, while the dried
// milk keeps its 20 g and says so. The nuts are optional and have no chosen food, so they get no
// row. Honey stays before milk because sorting keeps the order of equal rows.
test('puts ingredients without nutrition data at the top, but leaves out optional ones', () => {
  const recipe = muesli()
  const options = { scale: 2, units: 'metric', locale: 'en-GB' } as const
  expect(foodRows(recipe, nutritionOf(recipe), options)).toMatchObject([
    {
      ingredientText: '40 g honey',
      food: null,
      grams: 40,
      asks: 'food',
      reasonText: 'No food found for it yet',
    },
    { ingredientText: '20 g dried milk (400 g tins), not scaled' },
    { ingredientText: '800 g oats', food: oats, asks: null, grams: 800 },
  ])
})

// Oats have 380 kcal in 100 g, so 800 g give 3040 kcal, and an eighth of that is 380 kcal and 100
// g.
test('describes a portion in words', () => {
  const recipe = muesli()
  const batch = batchNutrition(recipe, nutritionOf(recipe))
  // Fails the test if there is no batch. The `return` also tells TypeScript that `batch` exists
  // below.
  if (!batch) return expect.unreachable()
  expect(batch).toMatchObject({ nutrients: { calories: 3040 }, grams: 800, isCooked: false })
  expect(servingEnergy(recipe)).toBe('380+')
  const options = { servings: 8, isEstimated: false, locale: 'en-GB' }
  expect(portionWording(batch, { ...options, portion: 'one' })).toBe(
    '1 of 8 servings, about 100 g before cooking',
  )
  expect(
    portionWording(
      { grams: 1234, isCooked: true },
      { ...options, portion: 'whole', isEstimated: true },
    ),
  ).toBe('The whole recipe, about 8 servings, about 1,230 g')
})

// Fat of 7.8 g and 15.6 g is 10% and 20% of 78 g. From 9.95 the decimals go, so 15.6 becomes 16
// and 27.5 becomes 28. Iron of 0.04 mg rounds to 0 but keeps its line.
test('shows a range on the label if an amount is a range', () => {
  const nutrients = { calories: 100, protein: 1, carbs: 27.5, fat: 7.8, iron: 0.04 }
  const upper = { ...nutrients, fat: 15.6 }
  const lines = labelLines({ nutrients, upper, grams: 100, isCooked: false }, 'en-GB')
  expect(lines).toMatchObject([
    { name: 'Fat', amount: '7.8–16 g', daily: '10–20%' },
    { name: 'Carbohydrates', amount: '28 g', daily: '10%' },
    { name: 'Protein', amount: '1 g', daily: '2%' },
    { name: 'Iron', amount: '0 mg', daily: '0%' },
  ])
})
