import { useEffect, useEffectEvent } from 'react'
import type { ViewerKeys } from './useViewerKeys'

export function useViewerKeys(keys: ViewerKeys): void {
  const press = useEffectEvent((key: string) => keys[key as keyof ViewerKeys]?.())
  useEffect(() => {
    const listener = ({ key }: KeyboardEvent) => press(key)
    document.addEventListener('keydown', listener)
    return () => document.removeEventListener('keydown', listener)
  }, [])
}
