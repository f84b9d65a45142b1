import { expect, test } from 'vitest'
import { createPushPace } from './pushPace'

const CEILING = 100
const BUDGET_MS = 10_000

test.each([
  ['a slow server gets what fits its time', [{ ops: 100, ms: 20_000 }], 50],
  [
    'a quick one gets twice as much again',
    [
      { ops: 100, ms: 50_000 },
      { ops: 20, ms: 100 },
    ],
    40,
  ],
  ['never more than the ceiling', [{ ops: 100, ms: 0 }], CEILING],
  ['one operation is always worth a try', [{ ops: 100, ms: 1e9 }], 1],
  ['nothing that was started teaches nothing', [{ ops: 0, ms: 20_000 }], CEILING],
])('%s', (_, pushes, limit) => {
  const pace = createPushPace(CEILING, BUDGET_MS)
  for (const push of pushes) pace.record(push)
  expect(pace.limit()).toBe(limit)
})

test('after a time-out, requests grow only once as much was answered in time', () => {
  const pace = createPushPace(CEILING, BUDGET_MS)
  pace.record({ ops: 40, ms: 30_000, timedOut: true })
  const limits = [pace.limit()]
  for (let request = 0; request < 3; request++) {
    pace.record({ ops: 20, ms: 100 })
    limits.push(pace.limit())
  }
  expect(limits).toEqual([20, 20, 20, 40])
})
