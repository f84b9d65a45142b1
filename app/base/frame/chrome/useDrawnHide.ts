import { EASING_BEZIERS } from '@fendles/design/motion/motion'
import { Easing, useAnimatedReaction, useSharedValue, withTiming } from 'react-native-reanimated'

const SETTLE = { duration: 220, easing: Easing.bezier(...EASING_BEZIERS.easeOut) }

/** `progress` for drawing: follows the finger directly, and animates the rest of the way. */
export function useDrawnHide(progress: () => number) {
  const drawn = useSharedValue(0)
  useAnimatedReaction(progress, (now, before) => {
    if (now === before) return
    const arrives = before !== null && (now === 0 || now === 1)
    drawn.set(arrives ? withTiming(now, SETTLE) : now)
  })
  return drawn
}
