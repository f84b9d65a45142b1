import { duration } from '@fendles/design/motion/motion'
import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { makeMutable, useAnimatedReaction, withDelay, withTiming } from 'react-native-reanimated'
import { getMessageSnapshot } from '../appMessage'

/** How long to wait for the next screen to report its height, before messages move down. */
const NEXT_SCREEN_WAIT_MS = 1000

/** How much of the window's bottom is covered, which moves messages up. */
export const footSignal = makeMutable(0)

/** The screen that last reported. The previous screen reports its removal only after the next one has reported. */
let lastReporter: object | null = null

/** Makes the caller the last reporter. Returns a function that resets the height if nobody has reported since. */
function becomeReporter(): () => void {
  const me = {}
  lastReporter = me
  return () => {
    if (lastReporter !== me) return
    const clear = withTiming(0, { duration: duration.fadeOut })
    // Delayed while a message is visible, so that "Undo" doesn't move away under the finger when the screen changes.
    footSignal.set(getMessageSnapshot() ? withDelay(NEXT_SCREEN_WAIT_MS, clear) : clear)
  }
}

/** Reports how much a bar covers while its screen is in front. */
export function useFootSignal(height: number): void {
  const isFocused = useIsFocused()
  useEffect(() => {
    if (!isFocused || height === 0) return
    footSignal.set(withTiming(height, { duration: duration.fadeIn }))
    return becomeReporter()
  }, [isFocused, height])
}

/** Reports how much a moving element covers. `covered` is a worklet and returns null until the height is known. */
export function useMovingFootSignal(covered: () => number | null): void {
  useAnimatedReaction(covered, (height) => {
    if (height !== null) footSignal.set(height)
  })
  useEffect(becomeReporter, [])
}
