import type { SharedValue } from 'react-native-reanimated'
import { expect, test, vi } from 'vitest'
import { type FrameChrome, guideFrame, restFrame, scrollFrame } from './frameChrome'

const { value } = vi.hoisted(() => ({
  value<Value>(first: Value): SharedValue<Value> {
    let now = first
    const held = { get: () => now, set: (next: Value) => (now = next) }
    return held as unknown as SharedValue<Value>
  },
}))
vi.mock('expo-router', () => ({}))
vi.mock('react-native-reanimated', () => ({ makeMutable: value }))

test('keeps the header visible while the app itself scrolls, but not afterwards', async () => {
  const chrome: FrameChrome = {
    scroll: value({ y: 0, contentHeight: 0, viewportHeight: 0 }),
    hide: value({ progress: 0, anchor: 0 }),
    pinned: value(false),
    guided: value(false),
    focused: value(true),
  }
  const scrollTo = (y: number) =>
    scrollFrame(chrome, { y, contentHeight: 4000, viewportHeight: 800 })
  const hidden = () => chrome.hide.get().progress

  await guideFrame(chrome, async () => {
    // Long lists need several steps to get there.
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
