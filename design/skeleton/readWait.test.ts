import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { followReadWait } from './readWait'

beforeEach(() => void vi.useFakeTimers({ now: 0 }))
afterEach(() => void vi.useRealTimers())

test.each([
  ['a quick read', [0, 100], []],
  ['a slow read', [0, 500], [120, 500]],
  ['a read that lands just after its loading state showed', [0, 200], [120, 420]],
  ['a second read while the state is still held', [0, 200, 300, 700], [120, 700]],
  ['a second read much later', [0, 200, 1000, 1500], [120, 420, 1120, 1500]],
])('%s: begun and landed at %j, shown and hidden at %j', (_read, turns, expected) => {
  const changes: number[] = []
  const follow = followReadWait(() => changes.push(Date.now()))
  let stop = () => {}
  for (const [index, at] of turns.entries()) {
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
