import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { useLayoutEffect, useState } from 'react'
import { closeKeyboard } from '../keyboard/closeKeyboard'
import { useScreenInFront } from '../layers/screenInFront'

/** The sheet's container reads `isHidden` from this store, because its props never change. */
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
  // `isHidden` only changes while `visible`, so a sheet that is closed while hidden stays hidden.
  if (visible && isHidden === isInFront) setIsHidden(!isInFront)
  const [hiddenStore] = useState(() => createObservableValue(false))
  useLayoutEffect(() => {
    hiddenStore.set(isHidden)
    if (isHidden) closeKeyboard()
  }, [hiddenStore, isHidden])
  return { isHidden, hiddenStore }
}
