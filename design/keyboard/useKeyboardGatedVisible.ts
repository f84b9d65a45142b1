import { useEffect, useState } from 'react'
import { Keyboard } from 'react-native'
import { dismissKeyboardThen } from './dismissKeyboardThen'

/** Whether to show an overlay. Closes an open keyboard first, and waits until it starts to close. */
export function useKeyboardGatedVisible(asked: boolean): boolean {
  const [held, setHeld] = useState(() => ask(asked))
  if (held.asked !== asked) setHeld(ask(asked))
  const waiting = held.asked && !held.clear

  useEffect(() => {
    if (!waiting) return
    let cancelled = false
    dismissKeyboardThen(() => {
      if (!cancelled) setHeld((now) => ({ ...now, clear: now.asked }))
    }, 'leaving')
    return () => {
      cancelled = true
    }
  }, [waiting])

  return held.asked && held.clear
}

function ask(asked: boolean) {
  return { asked, clear: asked && !Keyboard.isVisible() }
}
