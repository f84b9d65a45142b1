import { useIsFocused } from 'expo-router'
import { createContext, useContext, useEffect } from 'react'
import { makeMutable, type SharedValue, useSharedValue } from 'react-native-reanimated'
import {
  type FrameHide,
  frameHideRest,
  frameHideStep,
  frameShown,
  isLow,
  type ScrollState,
} from './frameHide'

/** The state of a screen's header, all of it on the UI thread. */
export type FrameChrome = {
  scroll: SharedValue<ScrollState>
  hide: SharedValue<FrameHide>
  /** Prevents the header from hiding. */
  pinned: SharedValue<boolean>
  /** Keeps the header visible while the app scrolls by itself to show something. */
  guided: SharedValue<boolean>
  focused: SharedValue<boolean>
}

/** How far the tab bar is hidden. Follows the header of the current screen. */
export const focusedFrameHideSignal = makeMutable(0)

/** While the capture options are open, the tab bar below them mustn't hide, even if the content is still scrolling. */
export const captureUnfurledSignal = makeMutable(false)

export const FrameChromeContext = createContext<FrameChrome | null>(null)

export function useNearestFrame(): FrameChrome {
  const chrome = useContext(FrameChromeContext)
  if (chrome === null)
    throw new Error('FrameScroll and FrameList must be used inside a ScreenFrame.')
  return chrome
}

export function useFrameChrome({ isPinned }: { isPinned: boolean }): FrameChrome {
  const isFocused = useIsFocused()
  const scroll = useSharedValue<ScrollState>({ y: 0, contentHeight: 0, viewportHeight: 0 })
  const hide = useSharedValue<FrameHide>({ progress: 0, anchor: 0 })
  const pinned = useSharedValue(isPinned)
  const guided = useSharedValue(false)
  const focused = useSharedValue(isFocused)
  const chrome = { scroll, hide, pinned, guided, focused }

  // Shows the header whenever a screen comes to the front.
  useEffect(() => {
    pinned.set(isPinned)
    focused.set(isFocused)
    hide.set(frameShown(hide.get(), scroll.get()))
    if (!isFocused) return
    focusedFrameHideSignal.set(0)
    return () => focusedFrameHideSignal.set(0)
  }, [isPinned, isFocused, pinned, focused, hide, scroll])
  return chrome
}

function changeHide(
  { scroll, hide, pinned, guided, focused }: FrameChrome,
  change: (hide: FrameHide, scroll: ScrollState) => FrameHide,
): void {
  'worklet'
  // In a low window, even a pinned header would leave hardly any room for the content.
  const isPinned = pinned.get() && !isLow(scroll.get())
  const stays = isPinned || guided.get() || captureUnfurledSignal.get()
  const next = (stays ? frameShown : change)(hide.get(), scroll.get())
  hide.set(next)
  // In a low window, part of the header can stay above the content. The tab bar is either visible or hidden.
  const { progress } = next
  if (focused.get())
    focusedFrameHideSignal.set(isLow(scroll.get()) ? Math.round(progress) : progress)
}

/** Called when the content scrolls. */
export function scrollFrame(chrome: FrameChrome, scroll: ScrollState): void {
  'worklet'
  const { y, contentHeight } = chrome.scroll.get()
  const growth = scroll.contentHeight - contentHeight
  // When rows are added or removed above the visible ones, the list scrolls by their height. That mustn't move the
  // header, because nobody has scrolled.
  if (Math.abs(scroll.y - y - growth) < 1) {
    const { progress, anchor } = chrome.hide.get()
    chrome.hide.set({ progress, anchor: anchor + growth })
  }
  chrome.scroll.set(scroll)
  changeHide(chrome, frameHideStep)
}

/** Called when the content has stopped scrolling, or when the keyboard focus moves from the header to the content. */
export function restFrame(chrome: FrameChrome): void {
  'worklet'
  changeHide(chrome, frameHideRest)
}

/** Keeps the header visible until `scroll` has finished. */
export async function guideFrame(
  { guided }: FrameChrome,
  scroll: () => Promise<void>,
): Promise<void> {
  guided.set(true)
  try {
    await scroll()
  } finally {
    guided.set(false)
  }
}

/** Called when other content, such as another list on the same screen, comes to the front. */
export function followScroll(chrome: FrameChrome, scroll: ScrollState): void {
  chrome.scroll.set(scroll)
  showFrame(chrome)
}

export function showFrame(chrome: FrameChrome): void {
  'worklet'
  changeHide(chrome, frameShown)
}
