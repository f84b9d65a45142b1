import { useEffect, useRef } from 'react'
import { useSheetOpen } from './sheetContexts'

/** Tells work that has waited whether the sheet that it began in is still open. */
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
