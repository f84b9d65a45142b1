import { useEffect, useEffectEvent } from 'react'
import { BackHandler } from 'react-native'
import { layersChanged } from './strayTap'

/**
 * While `isActive`, going back does this in place of leaving the screen: by the phone's button, and
 * in browsers by theirs or the Escape key. What came up last is asked first. Where `onBack` gives
 * false, what lies below is asked.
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
