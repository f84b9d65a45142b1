import { useEffect, useEffectEvent } from 'react'

/** Browsers don't report when a finger is lifted, but they have an event for the end of scrolling. */
export function useScrollEnd(onEnd: () => void): void {
  const end = useEffectEvent(onEnd)
  useEffect(() => {
    const listener = () => end()
    document.addEventListener('scrollend', listener, { capture: true })
    return () => document.removeEventListener('scrollend', listener, { capture: true })
  }, [])
}
