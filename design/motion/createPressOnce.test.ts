import { expect, test, vi } from 'vitest'
import { createPressOnce } from './createPressOnce'

test('a double tap saves once, and a later tap saves again', async () => {
  vi.useFakeTimers()
  const press = createPressOnce()
  const save = vi.fn(async () => {})
  press(save)
  await vi.advanceTimersByTimeAsync(250)
  press(save)
  expect(save).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(250)
  press(save)
  expect(save).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})

test('every tap counts for an action that returns no promise', () => {
  const press = createPressOnce()
  const turnPage = vi.fn()
  press(turnPage)
  press(turnPage)
  expect(turnPage).toHaveBeenCalledTimes(2)
})
