import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { checklistKeyBetween, spaceSortKeys } from './checklistSortKeys'

test.each([
  ['', null, 'i'],
  ['i', null, 'r'],
  ['', 'i', '9'],
  ['a', 'b', 'ai'],
  ['ai', 'b', 'ar'],
  ['az', 'b', 'azi'],
  ['', '1', '0i'],
  ['line:000003', 'line:000004', 'line:000003i'],
  ['b', 'b0', null],
  ['', '0', null],
  ['b', 'a', null],
])('the key between %j and %j is %j', (lower, upper, key) => {
  expect(checklistKeyBetween(lower, upper)).toBe(key)
})

test.each([
  ['no lines', [], []],
  ['lines without keys', [null, null], ['line:000000', 'line:000001']],
  ['new lines and a moved one', ['b', null, 'a', 'c', null], ['5', '8', null, null, 'o']],
  [
    'all lines if there is no room for a new one',
    [null, '0', 'a'],
    ['line:000000', 'line:000001', 'line:000002'],
  ],
])('creates sort keys for %s', (_lines, keys, spaced) => {
  expect(spaceSortKeys(keys)).toEqual(spaced)
})

test('creates keys that sort in the order of the lines', () => {
  const key = fc.option(fc.stringMatching(/^[0-9a-z]{1,3}$/))
  return fc.assert(
    fc.property(fc.array(key, { maxLength: 12 }), (keys) => {
      const spaced = spaceSortKeys(keys).map((fresh, index) => fresh ?? keys[index] ?? '')
      expect(spaced).toEqual([...new Set(spaced)].sort())
    }),
    { seed: 1 },
  )
})
