import { type ReactNode, useEffect, useState } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated'
import { EASING_BEZIERS } from './motion'
import { useReducedMotion } from './useReducedMotion'

const EASING = Easing.bezier(...EASING_BEZIERS.easeOut)

type Entrance = {
  durationMs: number
  delayMs?: number
  fromTranslateY?: number
  fromScale?: number
}

type Props = Entrance & {
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** With reduced motion, the content appears at once. */
export function FadeInOnce({ style, children, ...entrance }: Props) {
  const reduced = useReducedMotion()
  const [fade] = useState(() => (reduced ? null : entrance))
  const progress = useSharedValue(fade ? 0 : 1)

  useEffect(() => {
    if (!fade) return
    const { durationMs: duration, delayMs = 0 } = fade
    progress.set(withDelay(delayMs, withTiming(1, { duration, easing: EASING })))
  }, [fade, progress])

  const { fromTranslateY = 0, fromScale = 1 } = fade ?? {}
  const arriving = useAnimatedStyle(() => {
    const p = progress.get()
    return {
      opacity: p,
      transform: [
        { translateY: fromTranslateY * (1 - p) },
        { scale: fromScale + (1 - fromScale) * p },
      ],
    }
  })
  return <Animated.View style={[style, arriving]}>{children}</Animated.View>
}
