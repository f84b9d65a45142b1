import { sheetSpring } from '@fendles/design/motion/motion'
import { Easing, ReduceMotion, withSpring, withTiming } from 'react-native-reanimated'

/**
 * Replaces the spring if the person prefers reduced motion. Without `Never`, the animation library would skip this
 * animation.
 */
const REDUCED_SETTLE = {
  duration: 200,
  easing: Easing.out(Easing.quad),
  reduceMotion: ReduceMotion.Never,
}

const SLIDE = {
  duration: 320,
  easing: Easing.bezier(0.32, 0.72, 0, 1),
  reduceMotion: ReduceMotion.Never,
}

type Settle = { speed: number; reduced: boolean; onSettled?: () => void }

export function settleAt(rest: number, { speed, reduced, onSettled }: Settle) {
  'worklet'
  const end = (isDone?: boolean) => {
    'worklet'
    if (isDone) onSettled?.()
  }
  if (reduced) return withTiming(rest, REDUCED_SETTLE, end)
  return withSpring(rest, { ...sheetSpring, velocity: speed }, end)
}

export function pageSlideAway(windowHeight: number, speed: number, onGone: () => void) {
  'worklet'
  const end = (isDone?: boolean) => {
    'worklet'
    if (isDone) onGone()
  }
  if (speed <= 0) return withTiming(windowHeight, SLIDE, end)
  const thrown = { ...sheetSpring, velocity: speed, reduceMotion: ReduceMotion.Never }
  return withSpring(windowHeight, thrown, end)
}
