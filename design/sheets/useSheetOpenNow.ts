import { useEffect, useRef } from 'react'
import { useSheetOpen } from './sheetContexts'

/** Returns a function that tells whether the surrounding sheet is still open, for use after an await. */
export function useSheetOpenNow(): () => boolean {
  const isOpen = useSheetOpen()
  const latest = useRef(isOpen)
  useEffect(() => {
    latest.current = isOpen
    return () => {
      latest.current = false
    }
  }, [isOpen])
  return () => latest.current
}
