import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { useLayoutEffect, useState } from 'react'
import { putKeyboardAway } from '../keyboard/putKeyboardAway'
import { useScreenInFront } from '../layers/screenInFront'

/** The sheet waits unseen. It is drawn elsewhere, where nobody knows its screen. */
export type Aside = ReturnType<typeof createWatchedValue<boolean>>

/**
 * A sheet belongs to the screen on which it opened: while another one is in front it steps aside, and
 * is there again afterwards, with all that was written in it.
 */
export function useStepAside(visible: boolean): { isAside: boolean; aside: Aside } {
  const isInFront = useScreenInFront()
  const [isAside, setIsAside] = useState(false)
  // One that closes meanwhile doesn't come to light for that.
  if (visible && isAside === isInFront) setIsAside(!isInFront)
  const [aside] = useState(() => createWatchedValue(false))
  useLayoutEffect(() => {
    aside.set(isAside)
    if (isAside) putKeyboardAway()
  }, [aside, isAside])
  return { isAside, aside }
}
