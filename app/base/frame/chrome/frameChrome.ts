import { useIsFocused } from 'expo-router'
import { createContext, useContext, useEffect } from 'react'
import { makeMutable, type SharedValue, useSharedValue } from 'react-native-reanimated'
import {
  type FrameHide,
  frameHideRest,
  frameHideStep,
  frameShown,
  type ScrollState,
} from './frameHide'

/** What a screen's chrome follows, all of it on the UI thread. */
export type FrameChrome = {
  scroll: SharedValue<ScrollState>
  hide: SharedValue<FrameHide>
  /** The chrome stays, however the content scrolls. */
  pinned: SharedValue<boolean>
  /** The app itself scrolls, to bring something into view: nothing hides meanwhile. */
  guided: SharedValue<boolean>
  focused: SharedValue<boolean>
}

/** How far the chrome of the screen in front is hidden, for what hides with it: the tab bar. */
export const focusedFrameHideSignal = makeMutable(0)

/** While the capture doors are open, no glide that still runs hides the bar they stand on. */
export const captureUnfurledSignal = makeMutable(false)

export const FrameChromeContext = createContext<FrameChrome | null>(null)

export function useNearestFrame(): FrameChrome {
  const chrome = useContext(FrameChromeContext)
  if (chrome === null) throw new Error('Scrollers of a frame must stand inside a ScreenFrame.')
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

  // Whoever comes to a screen, or back to it, finds its chrome.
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
  const stays = pinned.get() || guided.get() || captureUnfurledSignal.get()
  const next = (stays ? frameShown : change)(hide.get(), scroll.get())
  hide.set(next)
  if (focused.get()) focusedFrameHideSignal.set(next.progress)
}

/** The content was scrolled. */
export function scrollFrame(chrome: FrameChrome, scroll: ScrollState): void {
  'worklet'
  chrome.scroll.set(scroll)
  changeHide(chrome, frameHideStep)
}

/** The content has come to rest. */
export function restFrame(chrome: FrameChrome): void {
  'worklet'
  changeHide(chrome, frameHideRest)
}

/** Runs `scroll`, which scrolls for the person and ends when the content has come to rest. */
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

/** Other content has come to the front, scrolled to `scroll`. */
export function followScroll(chrome: FrameChrome, scroll: ScrollState): void {
  chrome.scroll.set(scroll)
  showFrame(chrome)
}

export function showFrame(chrome: FrameChrome): void {
  'worklet'
  changeHide(chrome, frameShown)
}
