import { EASING_BEZIERS } from '@fendles/design/motion/motion'
import { Easing, useAnimatedReaction, useSharedValue, withTiming } from 'react-native-reanimated'

const SETTLE = { duration: 220, easing: Easing.bezier(...EASING_BEZIERS.easeOut) }

/** Follows `progress` from 0 (shown) to 1 (hidden), but animates the last step to either end. */
export function useDrawnHide(progress: () => number) {
  const drawn = useSharedValue(0)
  useAnimatedReaction(progress, (value, before) => {
    if (value === before) return
    const arrives = before !== null && (value === 0 || value === 1)
    drawn.set(arrives ? withTiming(value, SETTLE) : value)
  })
  return drawn
}
