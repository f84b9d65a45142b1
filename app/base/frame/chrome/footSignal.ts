import { duration } from '@fendles/design/motion/motion'
import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { makeMutable, useAnimatedReaction, withDelay, withTiming } from 'react-native-reanimated'
import { getMessageSnapshot } from '../appMessage'

/** By then the next screen has reported what it covers. */
const NEXT_TELLS_MS = 1000

/** How much of the window's bottom is covered, which moves messages up. */
export const footSignal = makeMutable(0)

/** The screen that last reported. The previous screen reports its removal only after the next one has reported. */
let teller: object | null = null

function tellOfFoot(): () => void {
  const me = {}
  teller = me
  return () => {
    if (teller !== me) return
    const clear = withTiming(0, { duration: duration.fadeOut })
    // Delayed while a message is visible, so that "Undo" doesn't move away under the finger when the screen changes.
    footSignal.set(getMessageSnapshot() ? withDelay(NEXT_TELLS_MS, clear) : clear)
  }
}

/** Reports how much a bar covers while its screen is in front. */
export function useFootSignal(height: number): void {
  const isFocused = useIsFocused()
  useEffect(() => {
    if (!isFocused || height === 0) return
    footSignal.set(withTiming(height, { duration: duration.fadeIn }))
    return tellOfFoot()
  }, [isFocused, height])
}

/** Reports how much a moving element covers. `covered` is a worklet and returns null until the height is known. */
export function useMovingFootSignal(covered: () => number | null): void {
  useAnimatedReaction(covered, (height) => {
    if (height !== null) footSignal.set(height)
  })
  useEffect(tellOfFoot, [])
}
