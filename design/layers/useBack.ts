import { useEffect, useEffectEvent } from 'react'
import { BackHandler } from 'react-native'
import { layersChanged } from './strayTap'

/**
 * While `isActive`, going back calls `onBack` instead of leaving the screen. Phones go back with the back button,
 * browsers (`useBack.web.ts`) also with the Escape key. If several layers are open, the `onBack` of the one opened last
 * is called first. If it returns false, the layer below gets its turn.
 */
export function useBack(isActive: boolean, onBack: () => unknown): void {
  const goBack = useEffectEvent(() => onBack() !== false)
  useEffect(() => {
    if (!isActive) return
    layersChanged()
    const button = BackHandler.addEventListener('hardwareBackPress', () => goBack())
    return () => {
      layersChanged()
      button.remove()
    }
  }, [isActive])
}
