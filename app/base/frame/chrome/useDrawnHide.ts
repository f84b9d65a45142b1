import { EASING_BEZIERS } from '@fendles/design/motion/motion'
import { Easing, useAnimatedReaction, useSharedValue, withTiming } from 'react-native-reanimated'

const SETTLE = { duration: 220, easing: Easing.bezier(...EASING_BEZIERS.easeOut) }

/** Follows `progress`. Only a change to 0 (shown) or 1 (hidden) is animated. */
export function useDrawnHide(progress: () => number) {
  const drawn = useSharedValue(0)
  useAnimatedReaction(progress, (value, before) => {
    if (value === before) return
    const arrives = before !== null && (value === 0 || value === 1)
    drawn.set(arrives ? withTiming(value, SETTLE) : value)
  })
  return drawn
}
