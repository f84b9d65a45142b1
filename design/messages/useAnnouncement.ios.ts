import { useEffect } from 'react'
import { AccessibilityInfo } from 'react-native'

/** Reads the words out when they show. */
export function useAnnouncement(wording: string | null): void {
  useEffect(() => {
    if (wording !== null) AccessibilityInfo.announceForAccessibility(wording)
  }, [wording])
}
