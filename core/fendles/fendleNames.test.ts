import { expect, test } from 'vitest'
import { areNamesNearDuplicate, foldFendleName } from './fendleNames'

test.each([
  ['  Work   Projects ', 'work project'],
  ['Glass', 'glass'],
  ['Bus', 'bus'],
  ['News', 'new'],
  ['Cafe\u0301', 'caf\u00e9'],
])('%j folds to %j', (name, folded) => {
  expect(foldFendleName(name)).toBe(folded)
})

test.each([
  ['Recipes', 'recipe', true],
  ['Garden', 'Gardem', true],
  ['Garden', 'Gardden', true],
  ['Garden', 'Gradne', false],
  ['Cats', 'Bats', false],
  ['Home / Garden', 'Garden home', true],
  ['Home garden', 'Home office', false],
  ['Taxes 2024', 'Taxes 2025', false],
  [' ', 'Work', false],
  [' ', '', true],
])('%j and %j are near duplicates: %s', (a, b, near) => {
  expect(areNamesNearDuplicate(a, b)).toBe(near)
  expect(areNamesNearDuplicate(b, a)).toBe(near)
})
