import { useEffect, useEffectEvent } from 'react'
import { answerBack } from './browserBack'

export function useBack(isActive: boolean, onBack: () => unknown): void {
  const goBack = useEffectEvent(() => onBack() !== false)
  useEffect(() => (isActive ? answerBack(() => goBack()) : undefined), [isActive])
}
