import { expect, test } from 'vitest'
import { countFrame, frameReport, INITIAL_COUNTERS } from './frameMeter'

test.each([
  ['nothing without frames', [], [0, 0, 0, 0]],
  ['nothing for the first frame, which is skipped', [90], [0, 0, 0, 0]],
  ['frames within the budget and over it', [90, 10, 20, 30], [3, 20, 30, 2]],
  ['frames at the edge of the budget', [90, 16.7, 16.8], [2, 16.75, 16.8, 1]],
  ['only frames with a time', [null, 90, null, 10], [1, 10, 10, 0]],
])('measures %s', (_name, times, [frames, meanMs, worstMs, overBudget]) => {
  const counters = { ...INITIAL_COUNTERS, armed: true }
  for (const time of times) countFrame(counters, time)
  expect(frameReport(counters)).toEqual({ frames, meanMs, worstMs, overBudget })
})

test('counts nothing until it has been started', () => {
  const counters = { ...INITIAL_COUNTERS }
  countFrame(counters, 10)
  expect(counters).toEqual(INITIAL_COUNTERS)
})
