import { createContext, useContext, useEffect, useMemo } from 'react'
import {
  Easing,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
} from 'react-native-reanimated'
import { SKELETON_BREATH } from '../motion/motion'
import { useReducedMotion } from '../motion/useReducedMotion'

export type Breath = {
  opacity: SharedValue<number>
  /** Registers a placeholder, which keeps the animation running. Returns a function that unregisters it. */
  join(): () => void
}

/** False in hidden tabs, whose placeholders aren't animated. */
export const BreathingContext = createContext(true)

/**
 * A single animation for several placeholders, so that they pulse together. It stops when there are none, because a
 * running animation makes the phone draw every frame.
 */
export function useSkeletonBreath(active = true): Breath {
  const opacity = useSharedValue(1)
  const reduced = useReducedMotion()
  const breathes = useContext(BreathingContext) && active && !reduced
  return useMemo(() => createBreath(opacity, breathes), [opacity, breathes])
}

function createBreath(opacity: SharedValue<number>, breathes: boolean): Breath {
  let placeholders = 0
  return {
    opacity,
    join() {
      placeholders++
      if (placeholders === 1 && breathes) opacity.set(slowPulse())
      return () => {
        placeholders--
        if (placeholders === 0) opacity.set(1)
      }
    },
  }
}

export function useBreathing(breath: Breath) {
  const { opacity } = breath
  useEffect(() => breath.join(), [breath])
  return useAnimatedStyle(() => ({ opacity: opacity.get() }))
}

function slowPulse(): number {
  const { floor, halfMs } = SKELETON_BREATH
  const sink = withTiming(floor, { duration: halfMs, easing: Easing.inOut(Easing.quad) })
  return withRepeat(sink, -1, true)
}
