import { expect, test } from 'vitest'
import { mdEqual } from './document'

test.each([
  ['an undefined field and a missing one', { src: 'a', title: undefined }, { src: 'a' }, true],
  ['fields in another order', { a: 1, b: [2] }, { b: [2], a: 1 }, true],
  ['an empty list and a missing one', { children: [] }, {}, false],
  ['a missing list and an empty one', {}, { children: [] }, false],
  ['a list and a record', [], {}, false],
  ['null and false', { checked: null }, { checked: false }, false],
  ['lists of different lengths', ['a'], ['a', 'b'], false],
  ['structures that differ deep inside', [{ a: [{ b: 'x' }] }], [{ a: [{ b: 'y' }] }], false],
])('%s are equal: $3', (_case, a, b, equal) => {
  expect(mdEqual(a, b)).toBe(equal)
})
