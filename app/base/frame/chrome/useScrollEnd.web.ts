import { useEffect, useEffectEvent } from 'react'

/** React Native's scroll views don't report the end of scrolling in browsers, so this uses the browser's own event. */
export function useScrollEnd(onEnd: () => void): void {
  const end = useEffectEvent(onEnd)
  useEffect(() => {
    const listener = () => end()
    document.addEventListener('scrollend', listener, { capture: true })
    return () => document.removeEventListener('scrollend', listener, { capture: true })
  }, [])
}
