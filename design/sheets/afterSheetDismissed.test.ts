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
  ['a sheet that starts closing at once', 0],
  ['a sheet that starts closing a second late', 1000],
])('%s holds up the next one until it has closed', (_sheet, startsMs) => {
  const next = vi.fn()
  afterSheetDismissed(next)
  vi.advanceTimersByTime(startsMs)
  openSheetCount.set(0)
  const tellGone = registerClosingSheet()
  vi.advanceTimersByTime(1000)
  expect(next).not.toHaveBeenCalled()
  tellGone()
  expect(next).toHaveBeenCalledOnce()
})

test('a sheet that disappears without an animation doesn’t hold up the next one', () => {
  const next = vi.fn()
  afterSheetDismissed(next)
  openSheetCount.set(0)
  vi.advanceTimersByTime(400)
  expect(next).toHaveBeenCalledOnce()
})
