import { expect, test } from 'vitest'
import { recipeEquipmentSize } from './recipeEquipmentSize'

test.each([
  ['23-cm cake tin', '23 cm', null],
  ['23-cm cake tin', ' 20 cm ', '20 cm'],
  ['123 cm board', '23 cm', '23 cm'],
  ['pan (large)', '(large', null],
  ['pan', '', null],
  ['pan', null, null],
])('for %j with the size %j, shows the size %j', (name, size, shown) => {
  expect(recipeEquipmentSize(name, size)).toBe(shown)
})
