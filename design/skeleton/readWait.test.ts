import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { followReadWait } from './readWait'

beforeEach(() => void vi.useFakeTimers({ now: 0 }))
afterEach(() => void vi.useRealTimers())

test.each([
  ['isn’t shown for a quick read', [0, 100], []],
  ['appears during a slow read and disappears at its end', [0, 500], [120, 500]],
  ['stays for a moment if the read ends just after it appeared', [0, 200], [120, 420]],
  ['stays if another read starts while it is shown', [0, 200, 300, 700], [120, 700]],
  ['appears again if another read starts much later', [0, 200, 1000, 1500], [120, 420, 1120, 1500]],
])('the loading state %s', (_what, times, expected) => {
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
