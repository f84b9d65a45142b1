import { expect, test } from 'vitest'
import { couldMatchUnseen } from './seenText'

test.each([
  ['room 2', true],
  ['a;b', true],
  ['Attach', true],
  ['01a0-7b', true],
  ['room 1 (a) 45678', false],
  ['', false],
])('%j could match hidden text: %s', (query, could) => {
  expect(couldMatchUnseen(query)).toBe(could)
})
