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

test.each([
  [
    'the same values',
    [{ a: 1, b: new Uint8Array([1, 2]) }],
    [{ a: 1, b: new Uint8Array([1, 2]) }],
    true,
  ],
  ['another byte', [{ b: new Uint8Array([1, 2]) }], [{ b: new Uint8Array([1, 3]) }], false],
  ['another type', [{ a: 1 }], [{ a: '1' }], false],
  ['an extra column', [{ a: 1 }], [{ a: 1, b: null }], false],
  ['another name', [{ a: null }], [{ b: null }], false],
  ['an extra row', [{ a: 1 }], [{ a: 1 }, { a: 1 }], false],
])('rows with %s are equal: $3', (_case, a, b, equal) => {
  expect(rowsEqual(a, b)).toBe(equal)
})
