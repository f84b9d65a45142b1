import { useEffect } from 'react'
import { AccessibilityInfo } from 'react-native'

/** Makes the screen reader announce a text when it appears. */
export function useAnnouncement(wording: string | null): void {
  useEffect(() => {
    if (wording !== null) AccessibilityInfo.announceForAccessibility(wording)
  }, [wording])
}
