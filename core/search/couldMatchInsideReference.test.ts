import { expect, test } from 'vitest'
import { couldMatchInsideReference } from './couldMatchInsideReference'

test.each([
  ['room 2', true],
  ['a;b', true],
  ['room 1 (a) 45678', false],
])('%j could match inside a reference: %s', (query, could) => {
  expect(couldMatchInsideReference(query)).toBe(could)
})
