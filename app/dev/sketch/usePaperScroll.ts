import { useAnimatedScrollHandler, useSharedValue } from 'react-native-reanimated'

/** Spread `bind` onto the animated scroll view. */
export function usePaperScroll() {
  const scrollY = useSharedValue(0)
  const onScroll = useAnimatedScrollHandler(({ contentOffset }) => scrollY.set(contentOffset.y))
  return { scrollY, bind: { onScroll, scrollEventThrottle: 16 } }
}
