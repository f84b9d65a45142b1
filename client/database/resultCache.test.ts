import { expect, test } from 'vitest'
import { createResultCache } from './resultCache'
import { rowsEqual } from './rowsEqual'

test('removes the least recently used result first', () => {
  const cache = createResultCache(2)
  cache.set('a', [{ n: 1 }])
  cache.set('b', [{ n: 2 }])
  cache.get('a')
  cache.set('c', [{ n: 3 }])
  expect(['a', 'b', 'c'].map((key) => cache.get(key)?.[0]?.n)).toEqual([1, undefined, 3])
})

test('rows with the same values are equal', () => {
  const rows = () => [{ a: 1, b: new Uint8Array([1, 2]) }]
  expect(rowsEqual(rows(), rows())).toBe(true)
})

test.each([
  ['another byte', [{ b: new Uint8Array([1, 2]) }], [{ b: new Uint8Array([1, 3]) }]],
  ['a value of another type', [{ a: 1 }], [{ a: '1' }]],
  ['an extra column', [{ a: 1 }], [{ a: 1, b: null }]],
  ['another column name', [{ a: null }], [{ b: null }]],
  ['an extra row', [{ a: 1 }], [{ a: 1 }, { a: 1 }]],
])('rows with %s are different', (_case, a, b) => {
  expect(rowsEqual(a, b)).toBe(false)
})
