import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createBulkScheduler } from './createBulkScheduler'

beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
})
afterEach(() => {
  vi.useRealTimers()
})

test('sends bulk changes as soon as one is queued, and retries while some are left', async () => {
  let drainedAt: number[] = []
  let remaining: number | 'offline' = 'offline'
  let change: (tables: string[]) => void = () => {}
  const onError = vi.fn()
  const scheduler = createBulkScheduler({
    db: {
      onChange(_tables, listener) {
        change = listener
        return () => {}
      },
    },
    uploader: {
      async drainBulk() {
        drainedAt.push(Date.now() / 1000)
        if (remaining === 'offline') throw new Error('Offline.')
        // The real uploader counts attempts in `bulk_ops`, so each attempt reports a change.
        if (remaining > 0) setTimeout(change, 10, ['bulk_ops'])
        return remaining === 0
      },
    },
    onError,
  })
  async function drainsIn(seconds: number): Promise<number[]> {
    drainedAt = []
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    return drainedAt
  }

  scheduler.kick()
  expect(await drainsIn(0)).toEqual([])
  scheduler.start()
  expect(drainedAt).toEqual([0])
  expect(await drainsIn(70)).toEqual([1, 3, 7, 15, 31, 61])
  expect(onError).toHaveBeenCalledTimes(7)

  remaining = 1
  expect(await drainsIn(23)).toEqual([91, 92, 93])
  remaining = 0
  expect(await drainsIn(100)).toEqual([94])
  // The clock is at 193 s now.
  change(['bulk_ops'])
  change(['bulk_ops'])
  expect(await drainsIn(100)).toEqual([193])

  remaining = 1
  scheduler.kick()
  scheduler.stop()
  change(['bulk_ops'])
  expect(await drainsIn(100)).toEqual([])
})
