import { useEffect } from 'react'
import {
  Easing,
  type SharedValue,
  useReducedMotion,
  useSharedValue,
  withRepeat,
  withTiming,
} from 'react-native-reanimated'
import { SKELETON_BREATH } from '../motion/motion'

/** The opacity of placeholders. */
export type Breath = SharedValue<number>

/** One slow breath for all placeholders of a screen, so that they pulse together. */
export function useSkeletonBreath(active = true): Breath {
  const breath = useSharedValue(1)
  const reduced = useReducedMotion()
  const breathes = active && !reduced
  useEffect(() => {
    if (!breathes) return
    const { floor, halfMs } = SKELETON_BREATH
    const sink = withTiming(floor, { duration: halfMs, easing: Easing.inOut(Easing.quad) })
    breath.set(withRepeat(sink, -1, true))
    return () => breath.set(1)
  }, [breath, breathes])
  return breath
}
