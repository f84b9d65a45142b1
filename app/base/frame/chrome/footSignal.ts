import { duration } from '@fendles/design/motion/motion'
import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { makeMutable, useAnimatedReaction, withDelay, withTiming } from 'react-native-reanimated'
import { getMessageSnapshot } from '../appMessage'

/** By then, the next screen has told of its own foot. */
const NEXT_TELLS_MS = 1000

/** How much is covered at the foot of the window, for the message that stands there. */
export const footSignal = makeMutable(0)

/** The screen that one leaves says so after the next one has told of its own foot. */
let teller: object | null = null

function tellOfFoot(): () => void {
  const me = {}
  teller = me
  return () => {
    if (teller !== me) return
    const clear = withTiming(0, { duration: duration.fadeOut })
    // A finger on its way to "Undo" must not miss it because the screen changes.
    footSignal.set(getMessageSnapshot() ? withDelay(NEXT_TELLS_MS, clear) : clear)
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

/**
 * Tells what something that moves covers there, and is only in front. `covered` is a worklet, and gives
 * null until it knows.
 */
export function useMovingFootSignal(covered: () => number | null): void {
  useAnimatedReaction(covered, (height) => {
    if (height !== null) footSignal.set(height)
  })
  useEffect(tellOfFoot, [])
}
