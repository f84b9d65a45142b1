import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { useSyncExternalStore } from 'react'
import { AccessibilityInfo } from 'react-native'
import {
  ReducedMotionConfig,
  ReduceMotion,
  useReducedMotion as useReducedAtStart,
} from 'react-native-reanimated'

/** What the person chose since the app started. The animation library asks only then. */
const chosen = createWatchedValue<boolean | null>(null)
AccessibilityInfo.addEventListener('reduceMotionChanged', chosen.set)

const useChosen = () => useSyncExternalStore(chosen.subscribe, chosen.get)

/** Whether the person wants things to move as little as they can. */
export function useReducedMotion(): boolean {
  const atStart = useReducedAtStart()
  return useChosen() ?? atStart
}

/** Tells the animation library, which decides for most animations by itself. */
export function FollowReducedMotion() {
  const isReduced = useChosen()
  if (isReduced === null) return null
  return <ReducedMotionConfig mode={isReduced ? ReduceMotion.Always : ReduceMotion.Never} />
}
