import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { callAt, MAX_TIMER_DELAY_MS, nextChangeAt } from './clock'

const NINE = Date.parse('2024-03-30T09:00:00Z')
const MIDNIGHT_IN_BERLIN = Date.parse('2024-03-30T23:00:00Z')

test.each([
  [
    'the first time after now',
    [NINE, NINE - 500, NINE + 40, NINE + 25, Number.NaN, Infinity],
    undefined,
    25,
  ],
  ['midnight', [], 'Europe/Berlin', MIDNIGHT_IN_BERLIN - NINE],
  ['a time before midnight', [NINE + 40], 'Europe/Berlin', 40],
  ['null if no time is left', [NINE], undefined, null],
])('the next change is %s', (_what, times, zone, later) => {
  expect(nextChangeAt(NINE, times, zone)).toBe(later === null ? null : NINE + later)
})

beforeEach(() => vi.useFakeTimers({ now: NINE }))
afterEach(() => vi.useRealTimers())

test('counts a time as reached even if its timer fires slightly early', () => {
  const onNow = vi.fn()
  callAt(NINE + 1000, onNow)
  vi.setSystemTime(NINE - 5)
  vi.advanceTimersByTime(1000)
  expect(onNow.mock.calls).toEqual([[NINE + 1000]])
})

test('calls back early if the wait is too long for one timer', () => {
  const onNow = vi.fn()
  callAt(NINE + 30 * 86_400_000, onNow)
  vi.advanceTimersByTime(MAX_TIMER_DELAY_MS)
  expect(onNow.mock.calls).toEqual([[NINE + MAX_TIMER_DELAY_MS]])
})

test('doesn’t call back after a wait was cancelled', () => {
  const onNow = vi.fn()
  const stop = callAt(NINE + 1000, onNow)
  stop()
  vi.advanceTimersByTime(2000)
  expect(onNow).not.toHaveBeenCalled()
})
