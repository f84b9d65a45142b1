import { expect, test } from 'vitest'
import { areNamesNearDuplicate, foldFendleName } from './fendleNames'

test.each([
  ['  Work   Projects ', 'work project'],
  ['Glass', 'glass'],
  ['Bus', 'bus'],
  ['News', 'new'],
  ['Cafe\u0301', 'caf\u00e9'],
  ['Juno’s bed', "juno's bed"],
  ['İŞ', 'iş'],
  ['IŞIK', 'işik'],
  ['ışık', 'işik'],
])('%j folds to %j', (name, folded) => {
  expect(foldFendleName(name)).toBe(folded)
})

test.each([
  ['Recipes', 'recipe'],
  ['Garden', 'Gardem'],
  ['Garden', 'Gardden'],
  ['Home / Garden', 'Garden home'],
  [' ', ''],
])('%j and %j are near duplicates', (a, b) => {
  expect(areNamesNearDuplicate(a, b)).toBe(true)
  expect(areNamesNearDuplicate(b, a)).toBe(true)
})

test.each([
  ['Garden', 'Gradne'],
  ['Cats', 'Bats'],
  ['Home garden', 'Home office'],
  ['Taxes 2024', 'Taxes 2025'],
  [' ', 'Work'],
])('%j and %j aren’t near duplicates', (a, b) => {
  expect(areNamesNearDuplicate(a, b)).toBe(false)
  expect(areNamesNearDuplicate(b, a)).toBe(false)
})
