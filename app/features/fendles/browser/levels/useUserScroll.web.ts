import { useEffect, useEffectEvent } from 'react'

const SCROLL_EVENTS = ['wheel', 'touchmove'] as const

/**
 * Calls `onTouched` when the person scrolls. Browsers also send scroll events when a list gets shorter, so only wheel
 * and touch events count.
 */
export function useUserScroll(onTouched: () => void): void {
  const report = useEffectEvent(onTouched)
  useEffect(() => {
    const listener = () => report()
    for (const name of SCROLL_EVENTS) document.addEventListener(name, listener, { passive: true })
    return () => {
      for (const name of SCROLL_EVENTS) document.removeEventListener(name, listener)
    }
  }, [])
}
