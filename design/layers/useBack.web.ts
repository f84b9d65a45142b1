import { useEffectEvent, useLayoutEffect } from 'react'
import { answerBack, listenToBrowser } from './browserBack'

listenToBrowser()

export function useBack(isActive: boolean, onBack: () => unknown): void {
  const goBack = useEffectEvent(() => onBack() !== false)
  // A layout effect, because a quick press of Back would otherwise leave the page below.
  useLayoutEffect(() => (isActive ? answerBack(() => goBack()) : undefined), [isActive])
}
