import { useState } from 'react'
import { type SharedValue, useAnimatedReaction } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

/** False if the header or tab bar is more than half hidden, so that touches reach the content behind it. */
export function useTakesTouches(hidden: SharedValue<number>): boolean {
  const [takesTouches, setTakesTouches] = useState(true)
  useAnimatedReaction(
    () => hidden.get() <= 0.5,
    (next, previous) => {
      if (previous !== null && next !== previous) scheduleOnRN(setTakesTouches, next)
    },
  )
  return takesTouches
}
