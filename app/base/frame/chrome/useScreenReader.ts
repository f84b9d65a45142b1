import { useEffect, useState } from 'react'
import { AccessibilityInfo } from 'react-native'

/** Whether the phone reads its screen aloud. What is hidden then is out of reach. */
export function useScreenReader(): boolean {
  const [isOn, setIsOn] = useState(false)
  useEffect(() => {
    void AccessibilityInfo.isScreenReaderEnabled().then(setIsOn)
    const listening = AccessibilityInfo.addEventListener('screenReaderChanged', setIsOn)
    return () => listening.remove()
  }, [])
  return isOn
}
