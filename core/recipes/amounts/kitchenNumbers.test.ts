import { expect, test } from 'vitest'
import { exactKitchenNumber, kitchenNumber, kitchenPounds, kitchenValue } from './kitchenNumbers'

test.each([
  [1.5, 'cup', '1½'],
  [0.11, 'cup', '⅛'],
  [0.2, 'cup', '¼'],
  // Exact eighths aren't rounded.
  [0.125, 'cup', '⅛'],
  [1.375, 'cups', '1⅜'],
  [2.11, 'cups', '2'],
  [0.97, 'cup', '1'],
  [0.333, 'tsp', '⅓'],
  [0.001, 'tsp', '<⅛'],
  [1.0625, 'tsp', '1'],
  [2.9, 'tsp', '3'],
  [0.0234, 'g', '0.023'],
  [0.4, 'g', '0.4'],
  [2.75, 'g', '2½'],
  [99.6, 'g', '100'],
  [237, 'ml', '235'],
  [1234, 'g', '1,235'],
  [0.22, 'l', '0.2'],
  [0.01, 'kg', '0.01'],
  [3.3, 'oz', '3¼'],
  [12.4, 'oz', '12'],
  [0.63, 'lb', '0.63'],
  [2.5, null, '2½'],
  [0, null, '0'],
])('rounds %d %s to %s', (value, unit, text) => {
  expect(kitchenNumber(value, unit, 'en-US')).toBe(text)
})

test('writes cups and spoons the same in every language, but not grams', () => {
  expect(kitchenNumber(0.0234, 'g', 'de')).toBe('0,023')
  expect(kitchenNumber(2.9, 'tsp', 'ar-EG')).toBe('3')
  expect(kitchenNumber(1.5, 'cup', 'de')).toBe('1½')
})

test('rounds to a kitchen measure only if it is close to the exact value', () => {
  expect(kitchenValue(0.85, 'lb')).toEqual({ shown: 0.75, close: true })
  // The nearest measure is ⅓ g, which isn't close.
  expect(kitchenValue(0.4, 'g')).toEqual({ shown: 0.4, close: false })
  expect(kitchenValue(Number.NaN, 'g').close).toBe(false)
})

test.each([
  [1.5, '1½'],
  [0.375, '⅜'],
  [0.3333, '⅓'],
  [2.2, '2.2'],
  [2.9996, '3'],
  [1234.5, '1234½'],
  [0, '0'],
])('writes %d as %s if the exact value matters', (value, text) => {
  expect(exactKitchenNumber(value, 'en-US')).toBe(text)
})

test.each([
  [0.02, '⅓ oz', null],
  [1 / 12, '1¼ oz', null],
  [0.3, '5 oz', null],
  [1.25, '1¼ lb', '1¼'],
  [1.3, '1 lb 5 oz', null],
  [3.97, '4 lb', '4'],
])('%d pounds are %s', (pounds, text, number) => {
  expect(kitchenPounds(pounds, 'en-US')).toEqual({ text, number })
})
