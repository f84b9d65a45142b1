import { duration } from '@fendles/design/motion/motion'
import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import {
  makeMutable,
  useAnimatedReaction,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated'
import { getMessageSnapshot } from '../appMessage'

/** How long messages wait for the bar of the next screen before they move down. */
const NEXT_SCREEN_WAIT_MS = 1000

/** How much of the window's bottom is covered, which moves messages up. */
export const footSignal = makeMutable(0)

type Reporter = { height(): number }

/**
 * The heights of bars at the bottom of the window, the latest last. When the screen changes, the new screen's bar may
 * be added before the old one is removed.
 */
const reporters: Reporter[] = []

/** Returns a function that removes the reporter. */
function addReporter(height: Reporter['height']): () => void {
  const me = { height }
  reporters.push(me)
  return () => {
    const isLatest = reporters.at(-1) === me
    reporters.splice(reporters.indexOf(me), 1)
    if (!isLatest) return
    const next = withTiming(reporters.at(-1)?.height() ?? 0, { duration: duration.fadeOut })
    // Delayed while a message is visible, so that "Undo" doesn't move away under the finger when the screen changes.
    footSignal.set(getMessageSnapshot() ? withDelay(NEXT_SCREEN_WAIT_MS, next) : next)
  }
}

/** Keeps messages above a bar of this height at the bottom of the screen. */
export function useFootSignal(height: number): void {
  const isFocused = useIsFocused()
  useEffect(() => {
    if (!isFocused || height === 0) return
    footSignal.set(withTiming(height, { duration: duration.fadeIn }))
    return addReporter(() => height)
  }, [isFocused, height])
}

/**
 * Like `useFootSignal`, for a bar that moves, for example with the keyboard. `covered` is a worklet
 * that returns how much of the window's bottom is covered, or null until that is known.
 */
export function useMovingFootSignal(covered: () => number | null): void {
  const last = useSharedValue(0)
  useAnimatedReaction(covered, (height) => {
    if (height === null) return
    last.set(height)
    footSignal.set(height)
  })
  useEffect(() => addReporter(() => last.get()), [last])
}
