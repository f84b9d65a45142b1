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
  ['Peppers', 'Produce'],
  ['freshly ground black pepper', 'Oils, sauces and spices'],
  ['dried thyme', 'Oils, sauces and spices'],
  ['dried figs', 'Baking'],
  ['Peanut butter', 'Oils, sauces and spices'],
  ['tomatoes', 'Produce'],
  ['Bread for Sunday', 'Bakery'],
  ['AA batteries', 'Home and care'],
  ['nappies size 4', 'Home and care'],
  ['loo roll', 'Home and care'],
  ['mince 500g for lasagne', 'Meat and fish'],
  ['crushed tomatoes', 'Pasta, rice and tins', 'can'],
  ['cola', 'Drinks', 'can'],
  ['Tinned peaches', 'Pasta, rice and tins'],
  ['frozen chips', 'Frozen'],
  ['garlic bulbs', 'Produce'],
  ['fennel bulb', 'Produce'],
  // Searching such a word must not take minutes.
  [`${'xless'.repeat(30)} bread`, 'Bakery'],
])('%j is in the aisle %s', (name, aisle, unit: string | null = null) => {
  expect(usualAisle({ name, unit })?.name).toBe(aisle)
})

test.each(['Gift for Mum', '', '🥕'])('finds no aisle for %j', (name) => {
  expect(usualAisle({ name, unit: null })).toBeNull()
})

test.each([
  ['Large onions, sliced', 'onion'],
  ['Onions', 'onion'],
  ['oil for frying', 'oil'],
  ['fresh parsley', 'parsley'],
])('%j and %j are the same thing to buy', (one, other) => {
  expect(nameToBuy(one)).toBe(nameToBuy(other))
})

test.each([
  ['ground beef', 'beef'],
  ['red onion', 'onion'],
  ['peanut butter', 'butter'],
  ['fresh pasta', 'pasta'],
  ['牛乳', '卵'],
  ['🥕', '🧅'],
  ['?', '!'],
])('%j and %j are different things to buy', (one, other) => {
  expect(nameToBuy(one)).not.toBe(nameToBuy(other))
})
