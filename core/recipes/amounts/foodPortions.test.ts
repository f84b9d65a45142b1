import { expect, test } from 'vitest'
import { recipeFoodPortionUnit } from './foodPortions'

test.each([
  ['cup, chopped', 'cup'],
  ['cup (8 fl oz)', 'cup'],
  ['FL OZ', 'fl oz'],
  ['large', 'large'],
  ['cup chopped', null],
  ['2 tbsp', null],
])('the unit of the portion %j is %j', (portion, unit) => {
  expect(recipeFoodPortionUnit(portion)).toBe(unit)
})
