import { expect, test } from 'vitest'
import { hasNoNulCharacter } from './hasNoNulCharacter'

test('accepts a value without NUL characters', () => {
  const value = { name: 'Work', order: [1, null, true, undefined, 'a'] }
  expect(hasNoNulCharacter(value)).toBe(true)
})

test.each([
  ['a text', 'a\0b'],
  ['the name of a property', { 'na\0me': 1 }],
  ['a nested list', { rows: [{ names: ['a', '\0'] }] }],
])('finds a NUL character in %s', (_where, value) => {
  expect(hasNoNulCharacter(value)).toBe(false)
})
