import { duration } from '@fendles/design/motion/motion'
import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { makeMutable, useAnimatedReaction, withTiming } from 'react-native-reanimated'

/** How much is covered at the foot of the window, for the message that stands there. */
export const footSignal = makeMutable(0)

/** The screen that one leaves says so after the next one has told of its own foot. */
let teller: object | null = null

function tellOfFoot(): () => void {
  const me = {}
  teller = me
  return () => {
    if (teller === me) footSignal.set(withTiming(0, { duration: duration.fadeOut }))
  }
}

/** Tells how much a bar or the like covers there, while its screen is in front. */
export function useFootSignal(height: number): void {
  const isFocused = useIsFocused()
  useEffect(() => {
    if (!isFocused || height === 0) return
    footSignal.set(withTiming(height, { duration: duration.fadeIn }))
    return tellOfFoot()
  }, [isFocused, height])
}

/** Tells what something that moves covers there, and is only in front. `covered` is a worklet. */
export function useMovingFootSignal(covered: () => number): void {
  useAnimatedReaction(covered, (height) => footSignal.set(height))
  useEffect(tellOfFoot, [])
}
