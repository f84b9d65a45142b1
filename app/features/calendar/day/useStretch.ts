import type { ViewStyle } from 'react-native'
import { type AnimatedStyle, type SharedValue, useAnimatedStyle } from 'react-native-reanimated'

/** Undoes the scaling by `useStretch` for text and other content that it would distort. */
export type CounterScale = AnimatedStyle<ViewStyle>

export type HourHeights = {
  /** The current height of an hour in points while the person pinches. */
  live: SharedValue<number>
  /** The height with which the hours were laid out. */
  hourHeight: number
}

/** Moves content down by as much as the hours above it have grown. */
export function usePushDown({ live, hourHeight }: HourHeights, hoursAbove: number) {
  return useAnimatedStyle(() => ({
    transform: [{ translateY: hoursAbove * (live.get() - hourHeight) }],
  }))
}

/** Scales the hours during a pinch without laying them out again. */
export function useStretch({ live, hourHeight }: HourHeights, hoursAbove: number) {
  const stretched = useAnimatedStyle(() => ({
    transform: [
      { translateY: hoursAbove * (live.get() - hourHeight) },
      { scaleY: live.get() / hourHeight },
    ],
  }))
  const counterScale: CounterScale = useAnimatedStyle(() => ({
    transform: [{ scaleY: hourHeight / live.get() }],
  }))
  return { stretched, counterScale }
}
