import type { ViewStyle } from 'react-native'
import { type AnimatedStyle, type SharedValue, useAnimatedStyle } from 'react-native-reanimated'

/** Keeps words in their shape while what they stand on is stretched. */
export type Upright = AnimatedStyle<ViewStyle>

export type Drawn = {
  /** Points an hour takes while somebody changes that. */
  live: SharedValue<number>
  /** The same as it was drawn. */
  hourHeight: number
}

/** Makes room for the hours above, which are growing. */
export function usePushDown({ live, hourHeight }: Drawn, hoursAbove: number) {
  return useAnimatedStyle(() => ({
    transform: [{ translateY: hoursAbove * (live.get() - hourHeight) }],
  }))
}

/** Lets drawn hours grow with the fingers, without laying them out again. */
export function useStretch({ live, hourHeight }: Drawn, hoursAbove: number) {
  const stretched = useAnimatedStyle(() => ({
    transform: [
      { translateY: hoursAbove * (live.get() - hourHeight) },
      { scaleY: live.get() / hourHeight },
    ],
  }))
  const upright: Upright = useAnimatedStyle(() => ({
    transform: [{ scaleY: hourHeight / live.get() }],
  }))
  return { stretched, upright }
}
