import { useEffect, useEffectEvent } from 'react'

const HAND = ['wheel', 'touchmove'] as const

/**
 * Calls `onHand` when the person scrolls. Browsers also send scroll events when a list gets shorter, so only wheel
 * and touch events count.
 */
export function useScrollHand(onHand: () => void): void {
  const hand = useEffectEvent(onHand)
  useEffect(() => {
    const listener = () => hand()
    for (const name of HAND) document.addEventListener(name, listener, { passive: true })
    return () => {
      for (const name of HAND) document.removeEventListener(name, listener)
    }
  }, [])
}
