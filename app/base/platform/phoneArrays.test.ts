import { expect, test } from 'vitest'

test('adds toSorted() to arrays on phones', async () => {
  Reflect.deleteProperty(Array.prototype, 'toSorted')
  await import('./phoneArrays')
  const numbers = [3, 1, 2]
  expect([numbers.toSorted((a, b) => b - a), numbers]).toEqual([
    [3, 2, 1],
    [3, 1, 2],
  ])
  // Not enumerable, so `for … in` loops over arrays skip it.
  expect(Object.keys(Array.prototype)).toEqual([])
})
