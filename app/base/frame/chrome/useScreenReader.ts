import { useEffect, useState } from 'react'
import { AccessibilityInfo } from 'react-native'

/** Screens use this to keep their header visible, because screen readers can't reach a hidden header. */
export function useScreenReader(): boolean {
  const [isOn, setIsOn] = useState(false)
  useEffect(() => {
    void AccessibilityInfo.isScreenReaderEnabled().then(setIsOn)
    const listening = AccessibilityInfo.addEventListener('screenReaderChanged', setIsOn)
    return () => listening.remove()
  }, [])
  return isOn
}
