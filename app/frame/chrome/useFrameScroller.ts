import { useAnimatedScrollHandler } from 'react-native-reanimated'
import { restFrame, scrollFrame, useNearestFrame } from './frameChrome'
import { useScrollEnd } from './useScrollEnd'

/** Points a millisecond; a finger that lifts at less leaves the content where it is. */
const GLIDE_SPEED = 0.1

/** What an animated scroll view or list gets, so that the frame around it follows its scrolling. */
export function useFrameScroller() {
  const chrome = useNearestFrame()
  const onScroll = useAnimatedScrollHandler({
    onScroll: ({ contentOffset, contentSize, layoutMeasurement }) => {
      scrollFrame(chrome, {
        y: contentOffset.y,
        contentHeight: contentSize.height,
        viewportHeight: layoutMeasurement.height,
      })
    },
    onEndDrag: ({ velocity }) => {
      if (Math.abs(velocity?.y ?? 0) < GLIDE_SPEED) restFrame(chrome)
    },
    onMomentumEnd: () => restFrame(chrome),
  })
  useScrollEnd(() => restFrame(chrome))
  return { onScroll, scrollEventThrottle: 16 }
}
