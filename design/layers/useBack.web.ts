import { useEffectEvent, useLayoutEffect } from 'react'
import { answerBack, listenToBrowser } from './browserBack'

listenToBrowser()

export function useBack(isActive: boolean, onBack: () => unknown): void {
  const goBack = useEffectEvent(() => onBack() !== false)
  // From the first moment that it shows: a quick Back would leave the page below.
  useLayoutEffect(() => (isActive ? answerBack(() => goBack()) : undefined), [isActive])
}
