import type { FlashListRef } from '@shopify/flash-list'
import { useIsFocused } from 'expo-router'
import { type RefObject, useEffect } from 'react'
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
  useEffect(() => {
    if (isFocused) return
    const offset = scroll.get().y
    return () => {
      // The page shows from the next frame on; before that it can't be scrolled.
      requestAnimationFrame(() => list?.current?.scrollToOffset({ offset, animated: false }))
    }
  }, [isFocused, list, scroll])
}
