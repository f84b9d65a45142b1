import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { followReadWait } from './readWait'

beforeEach(() => void vi.useFakeTimers({ now: 0 }))
afterEach(() => void vi.useRealTimers())

test.each([
  ['a quick read shows no loading state', [0, 100], []],
  ['a slow read shows the loading state until its end', [0, 500], [120, 500]],
  [
    'a loading state that has just appeared stays for a moment after the read',
    [0, 200],
    [120, 420],
  ],
  ['a second read keeps a visible loading state open', [0, 200, 300, 700], [120, 700]],
  ['a much later read shows the loading state again', [0, 200, 1000, 1500], [120, 420, 1120, 1500]],
])('%s', (_what, times, expected) => {
  const changes: number[] = []
  const follow = followReadWait(() => changes.push(Date.now()))
  let stop = () => {}
  for (const [index, at] of times.entries()) {
    vi.advanceTimersByTime(at - Date.now())
    stop()
    stop = follow(index % 2 === 0)
  }
  vi.advanceTimersByTime(1000)
  expect(changes).toEqual(expected)
})

test('a removed screen gets no more updates', () => {
  const show = vi.fn()
  followReadWait(show)(true)()
  vi.advanceTimersByTime(1000)
  expect(show).not.toHaveBeenCalled()
})
