/*
 * Checks that one caller's hundred simultaneous calls neither hold up another caller nor all get a
 * place in line.
 */
import { setImmediate } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { createTurns } from './turns'

test('a flood from one place waits behind itself', async () => {
  const inTurn = createTurns()
  const done: string[] = []
  const work = (place: string) =>
    inTurn(place, async () => {
      await setImmediate()
      done.push(place)
    })
  // `allSettled` handles the refused calls from the start, so they don't become unhandled
  // rejections during the next `await`.
  const flood = Promise.allSettled(Array.from({ length: 100 }, () => work('guesser')))
  await work('person')
  expect(done.length).toBeLessThan(6)
  const refused = (await flood).filter(({ status }) => status === 'rejected')
  expect(refused.length).toBeGreaterThan(70)
})
