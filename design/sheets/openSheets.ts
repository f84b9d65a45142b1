import { useEffect } from 'react'

let openSheets = 0

/** A sheet has its buttons at the foot of the window. */
export function isSheetOpen(): boolean {
  return openSheets > 0
}

export function useOpenSheet(isOpen: boolean): void {
  useEffect(() => {
    if (!isOpen) return
    openSheets += 1
    return () => {
      openSheets -= 1
    }
  }, [isOpen])
}
