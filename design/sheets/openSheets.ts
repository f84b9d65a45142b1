import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { useEffect } from 'react'

export const openSheets = createObservableValue(0)

export function useCountOpenSheet(isOpen: boolean): void {
  useEffect(() => {
    if (!isOpen) return
    openSheets.set(openSheets.get() + 1)
    return () => openSheets.set(openSheets.get() - 1)
  }, [isOpen])
}
