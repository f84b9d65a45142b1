import { expect, test } from 'vitest'
import { MEASURE_UNITS, recipeUnitName } from './recipeUnits'

test.each([
  ['Grams', 'g'],
  [' Tbsp. ', 'tbsp'],
  ['tablespoons', 'tbsp'],
  ['fl. oz.', 'fl oz'],
  ['Fluid  Ounces', 'fl oz'],
  ['Litres', 'l'],
  ['pints', 'pt'],
  ['º F', '°f'],
  ['°C', '°c'],
  ['degrees Celsius', '°c'],
  ['c', 'cup'],
  ['Cans', 'cans'],
  ['cloves', 'cloves'],
  ['constructor', 'constructor'],
  ['', ''],
])('the short name of the unit %j is %j', (written, name) => {
  expect(recipeUnitName(written)).toBe(name)
  expect(recipeUnitName(name)).toBe(name)
})

test('keeps the short name of every unit', () => {
  const names = [...MEASURE_UNITS.keys()]
  expect(names.map(recipeUnitName)).toEqual(names)
})
