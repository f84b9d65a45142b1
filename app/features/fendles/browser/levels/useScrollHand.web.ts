import { useEffect, useEffectEvent } from 'react'

const HAND = ['wheel', 'touchmove'] as const

/**
 * A browser also scrolls by itself, when a list gets shorter. Only after one of these was it the
 * person.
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
