import { useEffect } from 'react'
import { announce } from './announce'

/** Announces the text when it appears and whenever it changes. Null says nothing. */
export function useAnnouncement(text: string | null): void {
  useEffect(() => {
    if (text !== null) announce(text)
  }, [text])
}
