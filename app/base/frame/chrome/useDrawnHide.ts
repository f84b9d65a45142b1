import { EASING_BEZIERS } from '@fendles/design/motion/motion'
import { Easing, useAnimatedReaction, useSharedValue, withTiming } from 'react-native-reanimated'

const SETTLE = { duration: 220, easing: Easing.bezier(...EASING_BEZIERS.easeOut) }

/** A smooth version of `progress` for drawing. It follows the finger, and animates the last step to 0 or 1. */
export function useDrawnHide(progress: () => number) {
  const drawn = useSharedValue(0)
  useAnimatedReaction(progress, (now, before) => {
    if (now === before) return
    const arrives = before !== null && (now === 0 || now === 1)
    drawn.set(arrives ? withTiming(now, SETTLE) : now)
  })
  return drawn
}
