import { useEffectEvent, useLayoutEffect } from 'react'
import { handleGoingBack, listenToBrowser } from './browserBack'

listenToBrowser()

export function useBack(isActive: boolean, onBack: () => unknown): void {
  const goBack = useEffectEvent(() => onBack() !== false)
  // With a normal effect, a quick press of Back could leave the page instead of closing the layer.
  useLayoutEffect(() => (isActive ? handleGoingBack(() => goBack()) : undefined), [isActive])
}
