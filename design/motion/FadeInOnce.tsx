import { type ReactNode, useEffect, useState } from 'react'
import type { StyleProp, ViewProps, ViewStyle } from 'react-native'
import Animated, {
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated'
import { EASING_BEZIERS } from './motion'
import { useReducedMotion } from './useReducedMotion'

type Entrance = {
  durationMs: number
  delayMs?: number
  fromTranslateY?: number
  fromScale?: number
  easing?: readonly [number, number, number, number]
  /** With reduced motion, the content fades in over this time and doesn't move. If undefined, it appears at once. */
  reducedFadeMs?: number
}

type Props = Entrance & {
  style?: StyleProp<ViewStyle>
  pointerEvents?: ViewProps['pointerEvents']
  testID?: string
  children: ReactNode
}

export function FadeInOnce({ style, pointerEvents, testID, children, ...entrance }: Props) {
  const reduced = useReducedMotion()
  const [fade] = useState(() => (reduced ? reducedFade(entrance) : fullFade(entrance)))
  const progress = useSharedValue(fade.durationMs > 0 ? 0 : 1)

  useEffect(() => {
    const { durationMs: duration, delayMs, easing } = fade
    if (duration <= 0) return
    // The animation library would otherwise skip the fade with reduced motion.
    const reduceMotion = ReduceMotion.Never
    const appear = withTiming(1, { duration, easing: Easing.bezier(...easing), reduceMotion })
    progress.set(withDelay(delayMs, appear, reduceMotion))
  }, [fade, progress])

  const arriving = useAnimatedStyle(() => {
    const p = progress.get()
    return {
      opacity: p,
      transform: [
        { translateY: fade.fromTranslateY * (1 - p) },
        { scale: fade.fromScale + (1 - fade.fromScale) * p },
      ],
    }
  })
  return (
    <Animated.View testID={testID} pointerEvents={pointerEvents} style={[style, arriving]}>
      {children}
    </Animated.View>
  )
}

function fullFade(entrance: Entrance) {
  const { easing = EASING_BEZIERS.easeOut, delayMs = 0 } = entrance
  const { durationMs, fromTranslateY = 0, fromScale = 1 } = entrance
  return { easing, delayMs, durationMs, fromTranslateY, fromScale }
}

function reducedFade(entrance: Entrance) {
  const durationMs = entrance.reducedFadeMs ?? 0
  return { ...fullFade(entrance), durationMs, fromTranslateY: 0, fromScale: 1 }
}
