import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { followReadWait } from './readWait'

beforeEach(() => void vi.useFakeTimers({ now: 0 }))
afterEach(() => void vi.useRealTimers())

test.each([
  ['a quick read', [0, 100], []],
  ['a slow read', [0, 500], [120, 500]],
  ['a read that ends just after its loading state appeared', [0, 200], [120, 420]],
  ['a second read while the loading state is still shown', [0, 200, 300, 700], [120, 700]],
  ['a second read much later', [0, 200, 1000, 1500], [120, 420, 1120, 1500]],
])(
  '%s: started and ended at %j, loading state shown and hidden at %j',
  (_read, times, expected) => {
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
  },
)

test('a removed screen gets no more updates', () => {
  const show = vi.fn()
  followReadWait(show)(true)()
  vi.advanceTimersByTime(1000)
  expect(show).not.toHaveBeenCalled()
})
