import { expect, test } from 'vitest'
import { keyboardGoesWithSheet, sheetTopLimit } from './sheetRules'

test.each([
  ['ios', undefined, undefined, undefined],
  ['ios', 59, undefined, 59],
  ['android', undefined, undefined, 40],
  ['android', 100, undefined, 100],
  ['android', 10, 48, 64],
])(
  'limits a sheet’s top on %s: %j requested, status bar %j',
  (platform, requestedTopInset, statusBarHeight, limit) => {
    expect(sheetTopLimit({ platform, requestedTopInset, safeTop: 24, statusBarHeight })).toBe(limit)
  },
)

test('closes the keyboard with the sheet only if it opened while the sheet was open', () => {
  expect(keyboardGoesWithSheet({ upWhenOpened: false, upNow: true })).toBe(true)
  expect(keyboardGoesWithSheet({ upWhenOpened: true, upNow: true })).toBe(false)
})
