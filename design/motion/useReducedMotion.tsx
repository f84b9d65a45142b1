import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { useSyncExternalStore } from 'react'
import { AccessibilityInfo } from 'react-native'
import {
  ReducedMotionConfig,
  ReduceMotion,
  useReducedMotion as useReducedAtStart,
} from 'react-native-reanimated'

/**
 * The animation library reads the setting only when the app starts, so later changes are kept here.
 */
const changedSetting = createObservableValue<boolean | null>(null)
AccessibilityInfo.addEventListener('reduceMotionChanged', changedSetting.set)

const useChangedSetting = () => useSyncExternalStore(changedSetting.subscribe, changedSetting.get)

export function useReducedMotion(): boolean {
  const atStart = useReducedAtStart()
  return useChangedSetting() ?? atStart
}

/** Passes changes of the setting to the animation library. */
export function FollowReducedMotion() {
  const isReduced = useChangedSetting()
  if (isReduced === null) return null
  return <ReducedMotionConfig mode={isReduced ? ReduceMotion.Always : ReduceMotion.Never} />
}
