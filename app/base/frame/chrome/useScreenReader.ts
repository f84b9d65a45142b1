import { useEffect, useState } from 'react'
import { AccessibilityInfo } from 'react-native'

/** A screen reader can't reach a hidden header, so the header stays visible while one is on. */
export function useScreenReader(): boolean {
  const [isOn, setIsOn] = useState(false)
  useEffect(() => {
    void AccessibilityInfo.isScreenReaderEnabled().then(setIsOn)
    const listening = AccessibilityInfo.addEventListener('screenReaderChanged', setIsOn)
    return () => listening.remove()
  }, [])
  return isOn
}
