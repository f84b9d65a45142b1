import { expect, test } from 'vitest'
import { hasNoNulCharacter } from './hasNoNulCharacter'

test.each([
  [{ name: 'Work', order: [1, null, true, undefined, 'a'] }, true],
  ['a\0b', false],
  [{ 'na\0me': 1 }, false],
  [{ rows: [{ names: ['a', '\0'] }] }, false],
])('%j is free of NUL: %s', (value, isFree) => {
  expect(hasNoNulCharacter(value)).toBe(isFree)
})
