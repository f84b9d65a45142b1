import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPacedWork, TYPING_PACE } from './pacedWork'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const SAVE_MS = 2000

test.each([
  ['saving typed text', TYPING_PACE, 150],
  ['work that can wait', { ...TYPING_PACE, restMaxMs: undefined }, 2 * SAVE_MS],
])('after two seconds of %s, pauses for $2 ms', async (_, pace, restMs) => {
  const work = vi.fn(() => new Promise<void>((resolve) => setTimeout(resolve, SAVE_MS)))
  const { ask } = createPacedWork(work, pace)
  ask()
  await vi.advanceTimersByTimeAsync(1)
  ask()
  await vi.advanceTimersByTimeAsync(SAVE_MS + restMs - 2)
  expect(work).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(2)
  expect(work).toHaveBeenCalledTimes(2)
})

test('saves typing without delay after the clock was set back', async () => {
  const work = vi.fn(async () => {})
  const { ask } = createPacedWork(work, TYPING_PACE)
  ask()
  await vi.advanceTimersByTimeAsync(1000)
  vi.setSystemTime(Date.now() - 3_600_000)
  ask()
  await vi.advanceTimersByTimeAsync(1000)
  expect(work).toHaveBeenCalledTimes(2)
})

test('callers that ask during a run share the next one', async () => {
  const work = vi.fn(() => new Promise<void>((resolve) => setTimeout(resolve, SAVE_MS)))
  const { now } = createPacedWork(work, TYPING_PACE)
  const first = now()
  await vi.advanceTimersByTimeAsync(1)
  const others = [now(), now()]
  await vi.advanceTimersByTimeAsync(2 * SAVE_MS)
  await Promise.all([first, ...others])
  expect(work).toHaveBeenCalledTimes(2)
})

test('stopping waits for a run that was already requested', async () => {
  let finished = 0
  const work = () =>
    new Promise<void>((resolve) => setTimeout(resolve, SAVE_MS)).then(() => void finished++)
  const { now, stop } = createPacedWork(work, TYPING_PACE)
  const first = now()
  await vi.advanceTimersByTimeAsync(1)
  const second = now()
  const finishedAtStop = stop().then(() => finished)
  await vi.advanceTimersByTimeAsync(2 * SAVE_MS)
  await Promise.all([first, second])
  expect(await finishedAtStop).toBe(2)
})
