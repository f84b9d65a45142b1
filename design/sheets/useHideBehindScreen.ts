import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { useLayoutEffect, useState } from 'react'
import { closeKeyboard } from '../keyboard/closeKeyboard'
import { useScreenInFront } from '../layers/screenInFront'

/** Whether the sheet is hidden. Stored outside of React, because the sheet is rendered outside of its screen. */
export type HiddenStore = ReturnType<typeof createObservableValue<boolean>>

/**
 * Hides a sheet while another screen covers the screen that opened it. The sheet reappears afterwards with everything
 * that was typed in it.
 */
export function useHideBehindScreen(visible: boolean): {
  isHidden: boolean
  hiddenStore: HiddenStore
} {
  const isInFront = useScreenInFront()
  const [isHidden, setIsHidden] = useState(false)
  // A sheet that closes while hidden doesn't reappear.
  if (visible && isHidden === isInFront) setIsHidden(!isInFront)
  const [hiddenStore] = useState(() => createObservableValue(false))
  useLayoutEffect(() => {
    hiddenStore.set(isHidden)
    if (isHidden) closeKeyboard()
  }, [hiddenStore, isHidden])
  return { isHidden, hiddenStore }
}
