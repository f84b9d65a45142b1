import { useEffect, useEffectEvent } from 'react'

/** In browsers the Escape key stands for the back button. */
export function useBackKey(isActive: boolean, onBack: () => void): void {
  const goBack = useEffectEvent(onBack)
  useEffect(() => {
    if (!isActive) return
    const listener = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') goBack()
    }
    document.addEventListener('keydown', listener)
    return () => document.removeEventListener('keydown', listener)
  }, [isActive])
}
