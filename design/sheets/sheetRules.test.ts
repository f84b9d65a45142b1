import { expect, test } from 'vitest'
import { keyboardClosesWithSheet, sheetTopLimit } from './sheetRules'

test('on Android, a sheet stays below the status bar', () => {
  const phone = { platform: 'android', safeTop: 24 }
  expect(sheetTopLimit(phone)).toBe(40)
  expect(sheetTopLimit({ ...phone, statusBarHeight: 48 })).toBe(64)
  expect(sheetTopLimit({ ...phone, platform: 'ios' })).toBeUndefined()
})

test('closes the keyboard with the sheet, unless the keyboard was open before the sheet', () => {
  expect(keyboardClosesWithSheet({ upWhenOpened: false, upNow: true })).toBe(true)
  expect(keyboardClosesWithSheet({ upWhenOpened: true, upNow: true })).toBe(false)
})
