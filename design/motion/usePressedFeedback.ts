import {
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated'
import { type HapticAction, haptic } from './haptics'
import { type PressTarget, pressFeedbackFor } from './pressFeedback'

type Options = { target?: PressTarget; haptic?: HapticAction; enabled?: boolean }

/** Dims a pressable while it is held; spread `handlers` onto an `AnimatedPressable`. */
export function usePressedFeedback(options: Options = {}) {
  const { target = 'tile', haptic: action, enabled = true } = options
  const spec = pressFeedbackFor(target, useReducedMotion())
  const held = useSharedValue(0)

  const animatedStyle = useAnimatedStyle(() => {
    const opacity = 1 + (spec.opacity - 1) * held.get()
    if (spec.kind === 'dim') return { opacity }
    return { opacity, transform: [{ scale: 1 + (spec.scale - 1) * held.get() }] }
  })

  const onPressIn = () => {
    if (!enabled) return
    held.set(withTiming(1, { duration: spec.inDurationMs }))
    if (action) haptic(action)
  }
  const onPressOut = () => {
    const { release } = spec
    held.set(
      release.kind === 'spring'
        ? withSpring(0, release)
        : withTiming(0, { duration: release.durationMs }),
    )
  }
  return { handlers: { onPressIn, onPressOut }, animatedStyle }
}
