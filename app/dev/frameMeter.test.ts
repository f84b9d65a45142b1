import { expect, test } from 'vitest'
import { countFrame, frameReport, INITIAL_COUNTERS } from './frameMeter'

test.each([
  ['reports zeros without frames', [], [0, 0, 0, 0]],
  ['skips the first frame', [90], [0, 0, 0, 0]],
  ['measures frames within the budget and over it', [90, 10, 20, 30], [3, 20, 30, 2]],
  ['counts 16.7 ms as within the budget', [90, 16.700000002, 16.8], [2, 16.75, 16.8, 1]],
  ['ignores frames without a time', [null, 90, null, 10], [1, 10, 10, 0]],
])('%s', (_name, times, [frames, meanMs, worstMs, overBudget]) => {
  const counters = { ...INITIAL_COUNTERS, armed: true }
  for (const time of times) countFrame(counters, time)
  expect(frameReport(counters)).toEqual({ frames, meanMs, worstMs, overBudget })
})

test('counts no frames before the measurement has started', () => {
  const counters = { ...INITIAL_COUNTERS }
  countFrame(counters, 10)
  expect(counters).toEqual(INITIAL_COUNTERS)
})
