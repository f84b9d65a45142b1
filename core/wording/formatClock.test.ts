import { expect, test } from 'vitest'
import { formatClock } from './formatClock'

test.each([
  [59.9, '0:59'],
  [65, '1:05'],
  [3605, '1:00:05'],
  [-1, '0:00'],
  [Number.NaN, '0:00'],
])('%f seconds are %s on the clock', (seconds, clock) => {
  expect(formatClock(seconds)).toBe(clock)
})
