import { expect, test } from 'vitest'
import { keyboardClosesWithSheet, sheetTopLimit } from './sheetRules'

test('on iPhones, a sheet’s top edge has no limit unless the caller sets one', () => {
  const phone = { platform: 'ios', safeTop: 24 }
  expect(sheetTopLimit(phone)).toBeUndefined()
  expect(sheetTopLimit({ ...phone, requestedTopInset: 59 })).toBe(59)
})

test('on Android, a sheet also stays below the status bar', () => {
  const phone = { platform: 'android', safeTop: 24 }
  expect(sheetTopLimit(phone)).toBe(40)
  expect(sheetTopLimit({ ...phone, requestedTopInset: 100 })).toBe(100)
  expect(sheetTopLimit({ ...phone, requestedTopInset: 10, statusBarHeight: 48 })).toBe(64)
})

test('closes the keyboard with the sheet, unless the keyboard was open before the sheet', () => {
  expect(keyboardClosesWithSheet({ upWhenOpened: false, upNow: true })).toBe(true)
  expect(keyboardClosesWithSheet({ upWhenOpened: true, upNow: true })).toBe(false)
})
