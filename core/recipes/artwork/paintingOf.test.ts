import { expect, test } from 'vitest'
import { testAmount, testIngredient } from '../records/testRecords'
import { equipmentPainting, ingredientPainting } from './paintingOf'

test.each([
  ['large red onions, sliced', 'red-onion'],
  ['spring onions', 'scallions'],
  ['freshly ground black pepper', 'black-pepper'],
  ['Parmesan cheese, plus more to serve', 'parmesan'],
  ['extra-virgin olive oil', 'olive-oil'],
  ['red pepper', null],
  ['egg noodles', null],
  ['peanut butter', null],
  ['rice vinegar', null],
  ['', null],
])('the ingredient %j is painted as %s', (text, art) => {
  expect(ingredientPainting(testIngredient('a', text, testAmount('2', 2)))).toBe(art)
})

test.each([
  ['Large cast-iron skillet', 'frying-pan'],
  ['Dutch oven', 'stockpot'],
  ['oven', 'oven'],
  ['23 cm baking dish', 'baking-dish'],
  ['Sharp knife', 'chef-knife'],
  ['Pasta machine', null],
])('the tool %j is painted as %s', (text, art) => {
  expect(equipmentPainting({ text })).toBe(art)
})
