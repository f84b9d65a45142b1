import { useEffect, useState } from 'react'
import { Keyboard } from 'react-native'
import { dismissKeyboardThen } from './dismissKeyboardThen'

/** Whether to show an overlay. Closes an open keyboard first, and waits until it starts to close. */
export function useKeyboardGatedVisible(asked: boolean): boolean {
  const [request, setRequest] = useState(() => ask(asked))
  if (request.asked !== asked) setRequest(ask(asked))
  const waiting = request.asked && !request.clear

  useEffect(() => {
    if (!waiting) return
    let cancelled = false
    dismissKeyboardThen(() => {
      if (!cancelled) setRequest((now) => ({ ...now, clear: now.asked }))
    }, 'leaving')
    return () => {
      cancelled = true
    }
  }, [waiting])

  return request.asked && request.clear
}

function ask(asked: boolean) {
  return { asked, clear: asked && !Keyboard.isVisible() }
}
