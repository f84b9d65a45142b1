import { useEffect } from 'react'
import { AccessibilityInfo } from 'react-native'

export function useAnnouncement(wording: string | null): void {
  useEffect(() => {
    if (wording !== null) AccessibilityInfo.announceForAccessibility(wording)
  }, [wording])
}
