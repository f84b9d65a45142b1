import { expect, test } from 'vitest'
import { parseRecipeAmount } from './parseRecipeAmount'

test.each([
  ['en-US', '1 1/2', 1.5],
  ['en-US', ' 1½ ', 1.5],
  ['en-US', '1 ½', 1.5],
  ['en-US', '⅞', 0.875],
  ['en-US', '.5', 0.5],
  ['en-US', '1,234.5', 1234.5],
  ['en-US', '123,456,789,012,345,678', 123_456_789_012_345_680],
  ['en-US', '1,5', null],
  ['en-US', '12,34', null],
  ['en-US', '1.', null],
  ['en-US', '2 cups', null],
  ['en-US', '-1', null],
  ['en-US', '3/0', null],
  ['en-US', '0', null],
  // Replacing "½" with "1/2" would turn this into "1/25".
  ['en-US', '½5', null],
  ['en-US', '1e999', null],
  ['de', '1.234,5', 1234.5],
  ['de', '1,5', 1.5],
  ['de', '1.5', null],
  // In Spanish, numbers with four digits have no thousands separator.
  ['es', '1.234', null],
  ['fr', '1\u202f234,5', 1234.5],
  ['hi-IN', '12,34,567', 1234567],
  ['ar-EG', '١٫٥', 1.5],
])('in %s, reads %j as %s', (locale, text, value) => {
  const parsed = value === null ? { status: 'invalid' } : { status: 'valid', value }
  expect(parseRecipeAmount(text, locale)).toEqual(parsed)
})

test('refuses a number that is too large to calculate with', () => {
  expect(parseRecipeAmount('9'.repeat(400), 'en-US').status).toBe('invalid')
})

test('accepts zero only if it is allowed, and no number above the maximum', () => {
  expect(parseRecipeAmount('0/2', 'en-US', { allowZero: true })).toEqual({
    status: 'valid',
    value: 0,
  })
  expect(parseRecipeAmount('150', 'en-US', { maximum: 100 }).status).toBe('invalid')
})
