import { useEffect, useState } from 'react'
import { Keyboard } from 'react-native'
import { dismissKeyboardThen } from './dismissKeyboardThen'

/** Whether to show an overlay. Closes an open keyboard first, and waits until it starts to close. */
export function useKeyboardGatedVisible(isWanted: boolean): boolean {
  const [state, setState] = useState(() => stateFor(isWanted))
  if (state.isWanted !== isWanted) setState(stateFor(isWanted))
  const isWaiting = state.isWanted && !state.canShow

  useEffect(() => {
    if (!isWaiting) return
    let cancelled = false
    dismissKeyboardThen(() => {
      if (!cancelled) setState((current) => ({ ...current, canShow: current.isWanted }))
    })
    return () => {
      cancelled = true
    }
  }, [isWaiting])

  return state.isWanted && state.canShow
}

function stateFor(isWanted: boolean) {
  return { isWanted, canShow: isWanted && !Keyboard.isVisible() }
}
