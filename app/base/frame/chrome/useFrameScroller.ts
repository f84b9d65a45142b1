import type { FlashListRef } from '@shopify/flash-list'
import { type RefObject, useEffect, useRef } from 'react'
import { useAnimatedScrollHandler, useSharedValue } from 'react-native-reanimated'
import { followScroll, restFrame, scrollFrame, useNearestFrame } from './frameChrome'
import type { ScrollState } from './frameHide'
import { useKeptScroll } from './useKeptScroll'
import { useScrollEnd } from './useScrollEnd'

/** Points a millisecond; a finger that lifts at less leaves the content where it is. */
const GLIDE_SPEED = 0.1

type Options<Row> = {
  isInFront?: boolean
  /** One that comes back to its place when its page does. */
  list?: RefObject<FlashListRef<Row> | null>
}

/**
 * What an animated scroll view or list gets, so that the frame around it follows its scrolling. Of
 * several lists side by side, it follows the one in front.
 */
export function useFrameScroller<Row>({ isInFront = true, list }: Options<Row> = {}) {
  const chrome = useNearestFrame()
  const scroll = useSharedValue<ScrollState>({ y: 0, contentHeight: 0, viewportHeight: 0 })
  useKeptScroll(list)
  const wasInFront = useRef(isInFront)
  useEffect(() => {
    if (isInFront && !wasInFront.current) followScroll(chrome, scroll.get())
    wasInFront.current = isInFront
  }, [isInFront, chrome, scroll])
  const onScroll = useAnimatedScrollHandler({
    onScroll: ({ contentOffset, contentSize, layoutMeasurement }) => {
      // Browsers tell the end of a glide late. A page that one has left meanwhile measures nothing.
      if (layoutMeasurement.height === 0) return
      scroll.set({
        y: contentOffset.y,
        contentHeight: contentSize.height,
        viewportHeight: layoutMeasurement.height,
      })
      if (isInFront) scrollFrame(chrome, scroll.get())
    },
    onEndDrag: ({ velocity }) => {
      if (isInFront && Math.abs(velocity?.y ?? 0) < GLIDE_SPEED) restFrame(chrome)
    },
    onMomentumEnd: () => {
      if (isInFront) restFrame(chrome)
    },
  })
  useScrollEnd(() => {
    if (isInFront) restFrame(chrome)
  })
  return { onScroll, scrollEventThrottle: 16 }
}
