import type { FlashListRef } from '@shopify/flash-list'
import { useIsFocused } from 'expo-router'
import { type RefObject, useEffect, useRef } from 'react'
import type { SharedValue } from 'react-native-reanimated'
import type { ScrollState } from './frameHide'

/**
 * Brings a list back to where one left it: browsers forget how far a hidden page was scrolled. Of
 * several lists side by side, each has a scroll position of its own.
 */
export function useKeptScroll<Row>(
  list: RefObject<FlashListRef<Row> | null> | undefined,
  scroll: SharedValue<ScrollState>,
): void {
  const isFocused = useIsFocused()
  const leftAt = useRef(0)
  useEffect(() => {
    if (isFocused) return scrollBack(list?.current?.getScrollableNode(), leftAt.current)
    leftAt.current = scroll.get().y
  }, [isFocused, list, scroll])
}

const HAND = ['pointerdown', 'wheel', 'keydown'] as const

/**
 * A hidden list has no height. Until it has measured its rows again, which takes a slow phone seconds,
 * there is nowhere to scroll. Whoever does something meanwhile stays where they are.
 */
function scrollBack(scroller: HTMLElement | undefined, offset: number): (() => void) | undefined {
  const rows = scroller?.firstElementChild
  if (!rows || offset === 0) return
  const ending = new AbortController()
  const end = () => ending.abort()
  const measured = new ResizeObserver(() => {
    scroller.scrollTop = offset
    if (Math.abs(scroller.scrollTop - offset) < 1) end()
  })
  measured.observe(rows)
  ending.signal.addEventListener('abort', () => measured.disconnect())
  const options = { capture: true, passive: true, signal: ending.signal }
  for (const name of HAND) window.addEventListener(name, end, options)
  return end
}
