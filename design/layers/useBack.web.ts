import { useEffectEvent, useLayoutEffect } from 'react'
import { handleGoingBack, listenToBrowser } from './browserBack'

listenToBrowser()

export function useBack(isActive: boolean, onBack: () => unknown): void {
  const goBack = useEffectEvent(() => onBack() !== false)
  // A layout effect, because a quick press of Back would otherwise leave the page below.
  useLayoutEffect(() => (isActive ? handleGoingBack(() => goBack()) : undefined), [isActive])
}
