/*
 * Checks that `nextTurn` never resumes two slices of work without a request in between, using
 * three loops that compete for turns.
 */
import { setImmediate } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { nextTurn } from './nextTurn'

test('lets requests run between long slices of work', async () => {
  const turns: string[] = []
  async function work(): Promise<void> {
    for (let slice = 0; slice < 2; slice++) {
      await nextTurn()
      turns.push('work')
      // Blocks the thread for 12 ms, longer than the 10 ms of a turn, so one slice uses up a whole
      // turn.
      const end = performance.now() + 12
      while (performance.now() < end) {}
    }
  }
  const working = Promise.all([work(), work(), work()])
  while (turns.filter((turn) => turn === 'work').length < 6) {
    await setImmediate()
    turns.push('request')
  }
  await working
  expect(turns.join()).not.toContain('work,work')
})
