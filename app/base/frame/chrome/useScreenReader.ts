import { useEffect, useState } from 'react'
import { AccessibilityInfo } from 'react-native'

/** Whether a screen reader is on. It can't reach a hidden header, so the header stays visible. */
export function useScreenReader(): boolean {
  const [isOn, setIsOn] = useState(false)
  useEffect(() => {
    void AccessibilityInfo.isScreenReaderEnabled().then(setIsOn)
    const listening = AccessibilityInfo.addEventListener('screenReaderChanged', setIsOn)
    return () => listening.remove()
  }, [])
  return isOn
}
