import { EASING_BEZIERS } from '@fendles/design/motion/motion'
import { useEffect, useState } from 'react'
import { Easing, ReduceMotion, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { UNFURL_MS } from './unfurl'

/** `isDrawn` stays true until the closing animation has ended. */
export function useUnfurl(isOpen: boolean) {
  const progress = useSharedValue(isOpen ? 1 : 0)
  const [isDrawn, setIsDrawn] = useState(isOpen)
  if (isOpen && !isDrawn) setIsDrawn(true)

  useEffect(() => {
    // With reduced motion, `unfurledDoor` only fades the buttons. That fade should still play.
    const reduceMotion = ReduceMotion.Never
    const duration = UNFURL_MS[isOpen ? 'open' : 'close']
    const timing = { duration, easing: Easing.bezier(...EASING_BEZIERS.easeOut), reduceMotion }
    const arrive = withTiming(isOpen ? 1 : 0, timing, (isDone) => {
      if (isDone && !isOpen) scheduleOnRN(setIsDrawn, false)
    })
    progress.set(arrive)
  }, [isOpen, progress])
  return { progress, isDrawn }
}
