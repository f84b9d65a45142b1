import { expect, test } from 'vitest'
import { nameToBuy, usualAisle } from './aisles'

test.each([
  ['Milk', 'Dairy and eggs'],
  ['oat milk', 'Dairy and eggs'],
  ['coconut milk', 'Pasta, rice and tins'],
  ['large onions, finely sliced', 'Produce'],
  ['cloves garlic', 'Produce'],
  ['garlic cloves', 'Produce'],
  ['red peppers', 'Produce'],
  ['freshly ground black pepper', 'Oils, sauces and spices'],
  ['Peanut butter', 'Oils, sauces and spices'],
  ['tomatoes', 'Produce'],
  ['Bread for Sunday', 'Bakery'],
  ['AA batteries', 'Home and care'],
  ['Gift for Mum', null],
  ['', null],
  ['🥕', null],
  ['crushed tomatoes', 'Pasta, rice and tins', 'can'],
  ['cola', 'Drinks', 'can'],
  ['Tinned peaches', 'Pasta, rice and tins'],
  ['frozen chips', 'Frozen'],
  ['garlic bulbs', 'Produce'],
])('%j is in the aisle %s', (name, aisle, unit: string | null = null) => {
  expect(usualAisle({ name, unit })?.name ?? null).toBe(aisle)
})

test.each([
  ['Large onions, sliced', 'onion', true],
  ['Onions', 'onion', true],
  ['oil for frying', 'oil', true],
  ['ground beef', 'beef', false],
  ['red onion', 'onion', false],
  ['peanut butter', 'butter', false],
  ['牛乳', '卵', false],
  ['🥕', '🧅', false],
  ['?', '!', false],
])('%j and %j are the same thing to buy: %s', (one, other, isSame) => {
  expect(nameToBuy(one) === nameToBuy(other)).toBe(isSame)
})
