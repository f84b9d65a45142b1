import { expect, test, vi } from 'vitest'
import { createPressOnce } from './createPressOnce'

test('a double tap runs a slow action once, and a later tap runs it again', async () => {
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

  const turnPage = vi.fn()
  const other = createPressOnce()
  other(turnPage)
  other(turnPage)
  expect(turnPage).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
