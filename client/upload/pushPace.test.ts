import { expect, test } from 'vitest'
import { createPushPace } from './pushPace'

const CEILING = 100
const BUDGET_MS = 10_000

test.each([
  [
    'a slow server gets as many operations as it can handle in time',
    [{ ops: 100, ms: 20_000 }],
    50,
  ],
  [
    'the limit at most doubles when the server is fast again',
    [
      { ops: 100, ms: 50_000 },
      { ops: 20, ms: 100 },
    ],
    40,
  ],
  ['the limit never exceeds the maximum', [{ ops: 100, ms: 0 }], CEILING],
  ['the limit is at least one operation', [{ ops: 100, ms: 1e9 }], 1],
  [
    'the limit stays the same if the server didn’t start any of the operations',
    [{ ops: 0, ms: 20_000 }],
    CEILING,
  ],
])('%s', (_, pushes, limit) => {
  const pace = createPushPace(CEILING, BUDGET_MS)
  for (const push of pushes) pace.record(push)
  expect(pace.limit()).toBe(limit)
})

test('after 40 operations timed out, the limit doesn’t grow until more than 40 have succeeded', () => {
  const pace = createPushPace(CEILING, BUDGET_MS)
  pace.record({ ops: 40, ms: 30_000, timedOut: true })
  const limits = [pace.limit()]
  for (let request = 0; request < 3; request++) {
    pace.record({ ops: 20, ms: 100 })
    limits.push(pace.limit())
  }
  expect(limits).toEqual([20, 20, 20, 40])
})
