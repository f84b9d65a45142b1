import type { SharedValue } from 'react-native-reanimated'
import { expect, test, vi } from 'vitest'
import { type FrameChrome, guideFrame, restFrame, scrollFrame } from './frameChrome'

const { value } = vi.hoisted(() => ({
  value<Value>(first: Value): SharedValue<Value> {
    let current = first
    const mutable = { get: () => current, set: (next: Value) => (current = next) }
    return mutable as unknown as SharedValue<Value>
  },
}))
vi.mock('expo-router', () => ({}))
vi.mock('react-native-reanimated', () => ({ makeMutable: value }))

function screen() {
  const chrome: FrameChrome = {
    scroll: value({ y: 0, contentHeight: 0, viewportHeight: 0 }),
    hide: value({ progress: 0, anchor: 0 }),
    pinned: value(false),
    guided: value(false),
    focused: value(true),
  }
  return {
    chrome,
    scrollTo: (y: number, contentHeight = 4000) =>
      scrollFrame(chrome, { y, contentHeight, viewportHeight: 800 }),
    hidden: () => chrome.hide.get().progress,
  }
}

test('keeps the header visible while the app itself scrolls, but not afterwards', async () => {
  const { chrome, scrollTo, hidden } = screen()
  await guideFrame(chrome, async () => {
    // In a long list, the app scrolls in several steps.
    scrollTo(300)
    restFrame(chrome)
    scrollTo(900)
  })
  expect(hidden()).toBe(0)

  const nowhereToGo = async () => {}
  await guideFrame(chrome, nowhereToGo)
  scrollTo(1200)
  expect(hidden()).toBe(1)
})

test('leaves the header alone when rows are added or removed above the visible ones', () => {
  const { scrollTo, hidden } = screen()
  scrollTo(1500)
  scrollTo(1440, 3940)
  expect(hidden()).toBe(1)
  scrollTo(1200, 3940)
  scrollTo(1260, 4000)
  expect(hidden()).toBe(0)
})
