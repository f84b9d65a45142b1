import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { afterSheetDismissed, registerClosingSheet } from './afterSheetDismissed'
import { openSheetCount } from './openSheetCount'

beforeEach(() => {
  vi.useFakeTimers()
  openSheetCount.set(1)
})
afterEach(() => {
  openSheetCount.set(0)
  vi.useRealTimers()
})

test.each([
  ['at once', 0],
  ['only after a second, on a busy device', 1000],
])('waits until the sheet has closed if it begins to close %s', (_, beginsMs) => {
  const next = vi.fn()
  afterSheetDismissed(next)
  vi.advanceTimersByTime(beginsMs)
  openSheetCount.set(0)
  const tellGone = registerClosingSheet()
  vi.advanceTimersByTime(1000)
  expect(next).not.toHaveBeenCalled()
  tellGone()
  expect(next).toHaveBeenCalledOnce()
})

test('a sheet that is removed without closing doesn’t hold up the next one', () => {
  const next = vi.fn()
  afterSheetDismissed(next)
  openSheetCount.set(0)
  vi.advanceTimersByTime(400)
  expect(next).toHaveBeenCalledOnce()
})
