import { expect, test } from 'vitest'
import { mdEqual } from './document'

test.each([
  ['an undefined field and a missing one', { src: 'a', title: undefined }, { src: 'a' }],
  ['fields in another order', { a: 1, b: [2] }, { b: [2], a: 1 }],
])('%s count as equal', (_case, a, b) => {
  expect(mdEqual(a, b)).toBe(true)
})

test.each([
  ['an empty list and a missing one', { children: [] }, {}],
  ['a missing list and an empty one', {}, { children: [] }],
  ['a list and a record', [], {}],
  ['null and false', { checked: null }, { checked: false }],
  ['lists of different lengths', ['a'], ['a', 'b']],
  ['structures that differ deep inside', [{ a: [{ b: 'x' }] }], [{ a: [{ b: 'y' }] }]],
])('%s count as different', (_case, a, b) => {
  expect(mdEqual(a, b)).toBe(false)
})
