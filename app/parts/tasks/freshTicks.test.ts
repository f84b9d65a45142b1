import { idFrom } from '@fendles/core/ids/recordId'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { endTick, freshTicks, showTick } from './freshTicks'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const ticked = () => [...freshTicks.get().keys()].join()

test('keeps showing ticks until the last one has ended, then removes them together', () => {
  showTick(idFrom('soup'), true).settle()
  vi.advanceTimersByTime(600)
  const bread = showTick(idFrom('bread'), true)
  vi.advanceTimersByTime(600)
  expect(ticked()).toBe('soup,bread')
  bread.settle()
  vi.advanceTimersByTime(900)
  expect(ticked()).toBe('')
})

test('doesn’t wait for a tick that was undone', () => {
  showTick(idFrom('soup'), true).settle()
  const refused = showTick(idFrom('bread'), true)
  showTick(idFrom('milk'), true)
  vi.advanceTimersByTime(900)
  refused.takeBack()
  // The tick on the soup is still waiting for the one on the milk.
  expect(ticked()).toBe('soup,milk')
  endTick(idFrom('milk'))
  expect(ticked()).toBe('')
})
