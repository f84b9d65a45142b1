import { useEffect, useEffectEvent } from 'react'
import { BackHandler } from 'react-native'

/** While `isActive`, the phone's back button does this in place of leaving the screen. */
export function useBackKey(isActive: boolean, onBack: () => void): void {
  const goBack = useEffectEvent(onBack)
  useEffect(() => {
    if (!isActive) return
    const listening = BackHandler.addEventListener('hardwareBackPress', () => {
      goBack()
      return true
    })
    return () => listening.remove()
  }, [isActive])
}
