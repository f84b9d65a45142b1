import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { useEffect } from 'react'

/** The number of open sheets. */
export const openSheets = createObservableValue(0)

/** Counts a sheet while it is open. */
export function useCountOpenSheet(isOpen: boolean): void {
  useEffect(() => {
    if (!isOpen) return
    openSheets.set(openSheets.get() + 1)
    return () => openSheets.set(openSheets.get() - 1)
  }, [isOpen])
}
