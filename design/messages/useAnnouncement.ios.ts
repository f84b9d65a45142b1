import { useEffect } from 'react'
import { AccessibilityInfo } from 'react-native'

/** Reads the words out when they show. */
export function useAnnouncement(words: string | null): void {
  useEffect(() => {
    if (words !== null) AccessibilityInfo.announceForAccessibility(words)
  }, [words])
}
