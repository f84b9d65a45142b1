import type { FlashListRef } from '@shopify/flash-list'
import { useIsFocused } from 'expo-router'
import { type RefObject, useEffect } from 'react'
import type { SharedValue } from 'react-native-reanimated'
import type { ScrollState } from './frameHide'

/** By then a list that comes back has laid out its rows, also on a slow machine. */
const LAYOUT_MS = 1000

/**
 * Brings a list back to where one left it: browsers forget how far a hidden page was scrolled. Of
 * several lists side by side, each has a scroll position of its own.
 */
export function useKeptScroll<Row>(
  list: RefObject<FlashListRef<Row> | null> | undefined,
  scroll: SharedValue<ScrollState>,
): void {
  const isFocused = useIsFocused()
  useEffect(() => {
    if (isFocused) return
    const offset = scroll.get().y
    return () => scrollBack(list?.current?.getScrollableNode(), offset)
  }, [isFocused, list, scroll])
}

/** A hidden list has no height. Until it has measured its rows again, there is nowhere to scroll. */
function scrollBack(scroller: HTMLElement | undefined, offset: number): void {
  if (!scroller || offset === 0) return
  const end = performance.now() + LAYOUT_MS
  const tryAgain = () => {
    scroller.scrollTop = offset
    const hasArrived = Math.abs(scroller.scrollTop - offset) < 1
    // With fewer rows than before, the list stays at its end.
    if (!hasArrived && performance.now() < end) requestAnimationFrame(tryAgain)
  }
  requestAnimationFrame(tryAgain)
}
