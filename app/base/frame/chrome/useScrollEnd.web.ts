import { useEffect, useEffectEvent } from 'react'

/** Browsers have no event for the finger that lifts, but one for content that has come to rest. */
export function useScrollEnd(onEnd: () => void): void {
  const end = useEffectEvent(onEnd)
  useEffect(() => {
    const listener = () => end()
    document.addEventListener('scrollend', listener, { capture: true })
    return () => document.removeEventListener('scrollend', listener, { capture: true })
  }, [])
}
