import { setImmediate } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { createFairQueue } from './createFairQueue'

test('refuses most of one caller’s flood of requests, and hardly delays others', async () => {
  const inTurn = createFairQueue()
  const done: string[] = []
  const work = (caller: string) =>
    inTurn(caller, async () => {
      await setImmediate()
      done.push(caller)
    })
  const flood = Promise.allSettled(Array.from({ length: 100 }, () => work('guesser')))
  await work('person')
  expect(done.length).toBeLessThan(6)
  const refused = (await flood).filter(({ status }) => status === 'rejected')
  expect(refused.length).toBeGreaterThan(70)
})

test('lets others continue while one caller’s work never ends', async () => {
  const inTurn = createFairQueue()
  const endless = vi.fn(() => new Promise(() => {}))
  for (const _ of 'abc') void inTurn('slow', endless)
  expect(await inTurn('person', async () => 'done')).toBe('done')
  expect(endless).toHaveBeenCalledOnce()
})
