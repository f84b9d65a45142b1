import { useAnimatedScrollHandler, useSharedValue } from 'react-native-reanimated'

/** Lets the paper move with what lies on it: `bind` is spread onto the animated scroller. */
export function usePaperScroll() {
  const scrollY = useSharedValue(0)
  const onScroll = useAnimatedScrollHandler(({ contentOffset }) => scrollY.set(contentOffset.y))
  return { scrollY, bind: { onScroll, scrollEventThrottle: 16 } }
}
