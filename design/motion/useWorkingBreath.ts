import { useEffect } from 'react'
import {
  cancelAnimation,
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
} from 'react-native-reanimated'
import { WORKING_BREATH } from './motion'

/** A pulsing opacity that shows that something is still running, also with reduced motion. */
export function useWorkingBreath(isWorking: boolean) {
  const opacity = useSharedValue(1)
  useEffect(() => {
    if (!isWorking) return
    const half = { duration: WORKING_BREATH.halfMs, easing: Easing.inOut(Easing.quad) }
    const sink = withTiming(WORKING_BREATH.floor, { ...half, reduceMotion: ReduceMotion.Never })
    opacity.set(withRepeat(sink, -1, true, undefined, ReduceMotion.Never))
    return () => {
      cancelAnimation(opacity)
      opacity.set(withTiming(1, { duration: 120 }))
    }
  }, [isWorking, opacity])
  return useAnimatedStyle(() => ({ opacity: opacity.get() }))
}
