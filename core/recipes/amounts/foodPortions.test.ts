import { expect, test } from 'vitest'
import { recipeFoodPortionUnit } from './foodPortions'

test.each([
  ['cup, chopped', 'cup'],
  ['cup (8 fl oz)', 'cup'],
  ['FL OZ', 'fl oz'],
  ['large', 'large'],
  ['cup chopped', null],
  ['2 tbsp', null],
])('%j is a portion in %j', (portion, unit) => {
  expect(recipeFoodPortionUnit(portion)).toBe(unit)
})
