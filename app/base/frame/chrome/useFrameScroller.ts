import { useEffect, useRef } from 'react'
import { useAnimatedScrollHandler, useSharedValue } from 'react-native-reanimated'
import { followScroll, restFrame, scrollFrame, useNearestFrame } from './frameChrome'
import type { ScrollState } from './frameHide'
import { useScrollEnd } from './useScrollEnd'

/** Points per millisecond. Below this speed, content stops when the finger is lifted. */
const MIN_GLIDE_SPEED = 0.1

/** Returns props that make the frame's header follow the scrolling of a view or list. */
export function useFrameScroller({ isInFront = true }: { isInFront?: boolean } = {}) {
  const chrome = useNearestFrame()
  const scroll = useSharedValue<ScrollState>({ y: 0, contentHeight: 0, viewportHeight: 0 })
  // False at first, so that a new list shows the header, which the one before may have hidden.
  const wasInFront = useRef(false)
  useEffect(() => {
    if (isInFront && !wasInFront.current) followScroll(chrome, scroll.get())
    wasInFront.current = isInFront
  }, [isInFront, chrome, scroll])
  const onScroll = useAnimatedScrollHandler({
    onScroll: ({ contentOffset, contentSize, layoutMeasurement }) => {
      scroll.set({
        y: contentOffset.y,
        contentHeight: contentSize.height,
        viewportHeight: layoutMeasurement.height,
      })
      if (isInFront) scrollFrame(chrome, scroll.get())
    },
    onEndDrag: ({ velocity }) => {
      if (isInFront && Math.abs(velocity?.y ?? 0) < MIN_GLIDE_SPEED) restFrame(chrome)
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
